/*
 * Hashes a script text and passes it to the current script engine only if isApproved finds the
 * digest in the packaged list. setMsg asks that first, so a refused text is only logged by name.
 */
#include "game/core/script/LuaExRunner.h"

#include "engine/base/Log.h"
#include "engine/files/Files.h"
#include "engine/script/ScriptEngine.h"

#include <openssl/evp.h>

#include <sstream>

namespace varn {

namespace {

std::string sha256(const std::string& text)
{
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    EVP_Digest(text.data(), text.size(), digest, &size, EVP_sha256(), nullptr);
    std::string digits;
    // Two lower-case digits a byte, so 10 gives "0a"; a list in upper case would not match.
    for (unsigned i = 0; i < size; ++i) digits += engine::format("%02x", digest[i]);
    return digits;
}

bool isApproved(const std::string& text)
{
    const std::string digest = sha256(text);
    std::istringstream list(engine::files::read(engine::files::packagedRoot() + "server_scripts.sha256"));
    // The digest ends at the first blank; a line without one is compared whole.
    for (std::string line; std::getline(list, line);)
        if (line.substr(0, line.find(' ')) == digest) return true;
    return false;
}

} // namespace

void LuaExRunner::setMsg(const std::string& text, const std::string& name)
{
    if (!isApproved(text)) {
        engine::log("server script '%s' is not approved and does not run", name);
        return;
    }
    if (engine::ScriptEngine* scripts = engine::ScriptEngine::current()) scripts->execute(text);
}

} // namespace varn
