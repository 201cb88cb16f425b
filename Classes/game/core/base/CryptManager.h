// MD5 digests of texts, memory and files, as 32 lower-case hexadecimal digits. They name things and find
// changed files; they prove nothing about who made them.
#pragma once

#include "game/core/base/Singleton.h"

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>

struct evp_md_ctx_st;

namespace varn {

// A digest over several pieces; ready for the next one after MD5Final.
class MD5_CTX {
public:
    MD5_CTX();
    void MD5Init();
    void MD5Update(const void* data, size_t size);
    void MD5Final(uint8_t (&digest)[16]);

    static std::string GetDataMd5(const void* data, size_t size);
    // False when the file cannot be read.
    static bool GetFileMd5(std::string& out, const std::string& path);

private:
    std::unique_ptr<evp_md_ctx_st, void (*)(evp_md_ctx_st*)> m_context;
};

class CryptManager : public Singleton<CryptManager> {
public:
    // Empty for an empty text.
    std::string getStringMd5(const std::string& text) const { return text.empty() ? "" : getDataMd5(text.data(), text.size()); }
    std::string getDataMd5(const void* data, size_t size) const { return MD5_CTX::GetDataMd5(data, size); }
    // Empty when the file cannot be read.
    std::string getFileMd5(const std::string& path) const;
    // Numbers that scripts keep by message id.
    void addMsgId(int16_t msgId, int32_t value) { m_msgIds[msgId] = value; }

private:
    std::unordered_map<int16_t, int32_t> m_msgIds;
};

} // namespace varn
