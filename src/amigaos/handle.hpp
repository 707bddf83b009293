// What stands behind a BPTR: an open file of this host. A lock is one, too.
#pragma once

struct host_handle {
    int descriptor = -1;
};
