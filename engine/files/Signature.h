// Who may bring code: files of the package are trusted, others need a valid signature beside them.
//
// "main.data" is signed by "main.data.sig", 64 bytes of Ed25519 over the whole file; `tools/sign` writes it.
// The public key is "scripts.pub" in the packaged root and nowhere else: what is downloaded could else bring
// its own key.
#pragma once

#include <string>
#include <string_view>

namespace engine::files {

// `bytes` is what was read from the path and what will be used.
bool isTrusted(const std::string& fullPath, std::string_view bytes);
bool isPackaged(const std::string& fullPath);

} // namespace engine::files
