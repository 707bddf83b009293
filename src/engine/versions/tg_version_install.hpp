// Installing a newer version of the program, and translations of the one that runs. Nothing is
// installed that a signed release doesn't name with its digest.
//
//   tg_update_source source{home, files, log};
//   if (tg_mtproto_update_install_on(source, "0.9") != tg_update_result::done)
//       tg_print(out, "%s.\n", source.reason);
#pragma once

#include "tg_channel_file.hpp"
#include "tg_version_manifest.hpp"

// Puts a newer version in the program's place, from its next start on. The old one stays beside it
// as "Sorvane.old". Whatever fails or ends the program on the way, one of them is always there, and
// can be started.
[[nodiscard]] tg_update_result tg_mtproto_update_install_on(tg_update_source& source, std::string_view version);

// As the catalog itself writes it.
using tg_catalog_name = tg_plain_text<32>;

// The translation of this version into the first language of the user's that there is one for.
[[nodiscard]] tg_update_result tg_mtproto_language_fetch_on(tg_update_source& source, tg_catalog_name& language);
// A translation that a release names.
[[nodiscard]] tg_update_result tg_mtproto_update_catalog_one(tg_update_source& source,
                                                             const tg_update_manifest_entry& entry,
                                                             tg_catalog_name& language);
