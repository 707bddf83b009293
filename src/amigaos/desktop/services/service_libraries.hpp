// The libraries of files, sounds, scripts and icons. `main` calls this.
#pragma once

namespace host {

void add_service_libraries();

}  // namespace host
