/*
 * Computes MD5 digests with OpenSSL's EVP interface and offers them to scripts through the
 * manager. Data goes through MD5Init(), MD5Update() and MD5Final(); the constructor makes the
 * first of these calls itself.
 */
#include "game/core/base/CryptManager.h"

#include "engine/files/Files.h"
#include "engine/script/Binder.h"
#include "game/core/app/Managers.h"
#include "game/core/base/StringUtil.h"

#include <openssl/evp.h>

namespace varn {

MANAGER(CryptManager)

MD5_CTX::MD5_CTX() : m_context(EVP_MD_CTX_new(), EVP_MD_CTX_free) { MD5Init(); }

// Starting again on the same context drops whatever was fed in since the last digest.
void MD5_CTX::MD5Init() { EVP_DigestInit_ex(m_context.get(), EVP_md5(), nullptr); }
void MD5_CTX::MD5Update(const void* data, size_t size) { EVP_DigestUpdate(m_context.get(), data, size); }

void MD5_CTX::MD5Final(uint8_t (&digest)[16])
{
    EVP_DigestFinal_ex(m_context.get(), digest, nullptr);
    // A finished context takes no more data until it is initialised again.
    MD5Init();
}

std::string MD5_CTX::GetDataMd5(const void* data, size_t size)
{
    MD5_CTX context;
    context.MD5Update(data, size);
    uint8_t digest[16];
    context.MD5Final(digest);
    std::string text;
    // Two digits for each byte, with a leading zero where needed, keep the text at 32 characters.
    for (const uint8_t byte : digest) text += StringUtil::Format("%02x", byte);
    return text;
}

// On false `out` stays untouched, which is how getFileMd5() below comes to return an empty text.
bool MD5_CTX::GetFileMd5(std::string& out, const std::string& path)
{
    if (!engine::files::exists(path)) return false;
    const std::string bytes = engine::files::read(path);
    out = GetDataMd5(bytes.data(), bytes.size());
    return true;
}

std::string CryptManager::getFileMd5(const std::string& path) const
{
    std::string digest;
    MD5_CTX::GetFileMd5(digest, path);
    return digest;
}

static const auto binding =
    engine::ScriptClass<CryptManager>("varnmamager", "varn.CryptManager")
        .fn<&CryptManager::Instance>("Instance")
        .fn<&CryptManager::getStringMd5>("getStringMd5")
        .fn<&CryptManager::getFileMd5>("getFileMd5")
        .fn<&CryptManager::addMsgId>("addMsgId");

} // namespace varn
