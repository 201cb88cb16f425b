#include "engine/files/CredentialStore.h"

#include "engine/base/Json.h"
#include "engine/files/Files.h"

#include <openssl/evp.h>
#include <openssl/rand.h>
#include <rapidjson/writer.h>

#include <map>

namespace engine {

namespace {

// AES-256-GCM. A sealed text is: nonce, tag, cipher text.
constexpr size_t kKey = 32, kNonce = 12, kTag = 16;

using Cipher = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

const unsigned char* raw(const std::string& text) { return reinterpret_cast<const unsigned char*>(text.data()); }
unsigned char* raw(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }

std::string randomBytes(size_t count)
{
    std::string bytes(count, '\0');
    return RAND_bytes(raw(bytes), static_cast<int>(count)) == 1 ? bytes : std::string();
}

std::string seal(const std::string& key, const std::string& text)
{
    const std::string nonce = randomBytes(kNonce);
    const Cipher cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    std::string tag(kTag, '\0'), sealed(text.size(), '\0');
    int count = 0;
    if (nonce.empty() || !cipher || EVP_EncryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, raw(key), raw(nonce)) != 1 ||
        EVP_EncryptUpdate(cipher.get(), raw(sealed), &count, raw(text), static_cast<int>(text.size())) != 1 ||
        EVP_EncryptFinal_ex(cipher.get(), raw(sealed) + count, &count) != 1 ||
        EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, kTag, tag.data()) != 1)
        return {};
    return nonce + tag + sealed;
}

// Empty when the key does not fit or a byte was changed.
std::string unseal(const std::string& key, const std::string& sealed)
{
    if (key.size() != kKey || sealed.size() < kNonce + kTag) return {};
    std::string tag = sealed.substr(kNonce, kTag);
    std::string text(sealed.size() - kNonce - kTag, '\0');
    const Cipher cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    int count = 0;
    if (!cipher || EVP_DecryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, raw(key), raw(sealed)) != 1 ||
        EVP_DecryptUpdate(cipher.get(), raw(text), &count, raw(sealed) + kNonce + kTag, static_cast<int>(text.size())) != 1 ||
        EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, kTag, tag.data()) != 1 ||
        EVP_DecryptFinal_ex(cipher.get(), raw(text) + count, &count) != 1)
        return {};
    return text;
}

class FileCredentialStore : public CredentialStore {
public:
    explicit FileCredentialStore(const std::string& folder) : m_keyPath(folder + "login.key"), m_path(folder + "login.sealed")
    {
        rapidjson::Document document = parseJson(unseal(files::read(m_keyPath), files::read(m_path)));
        if (document.HasParseError() || !document.IsObject()) return;
        for (const auto& member : document.GetObject())
            if (member.value.IsString()) m_entries[member.name.GetString()] = {member.value.GetString(), member.value.GetStringLength()};
    }

    std::string get(const std::string& entry) override
    {
        const auto it = m_entries.find(entry);
        return it == m_entries.end() ? std::string() : it->second;
    }

    void set(const std::string& entry, const std::string& value) override
    {
        m_entries[entry] = value;
        save();
    }

    void clear(const std::string& entry) override
    {
        if (m_entries.erase(entry)) save();
    }

private:
    void save()
    {
        rapidjson::StringBuffer buffer;
        rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
        writer.StartObject();
        for (const auto& [entry, value] : m_entries) {
            writer.Key(entry.c_str(), static_cast<rapidjson::SizeType>(entry.size()));
            writer.String(value.c_str(), static_cast<rapidjson::SizeType>(value.size()));
        }
        writer.EndObject();

        constexpr int kOwnerOnly = 0600;
        std::string key = files::read(m_keyPath);
        if (key.size() != kKey) {
            key = randomBytes(kKey);
            if (key.empty() || !files::write(m_keyPath, key, kOwnerOnly)) return;
        }
        const std::string sealed = seal(key, {buffer.GetString(), buffer.GetSize()});
        if (!sealed.empty()) files::write(m_path, sealed, kOwnerOnly);
    }

    std::string m_keyPath, m_path;
    std::map<std::string, std::string> m_entries;
};

} // namespace

std::unique_ptr<CredentialStore> makeFileCredentialStore(const std::string& folder)
{
    return std::make_unique<FileCredentialStore>(folder);
}

CredentialStore& CredentialStore::instance()
{
    // Another game in the same process may save elsewhere.
    static std::string folder;
    static std::unique_ptr<CredentialStore> store;
    if (!store || folder != files::writablePath()) {
        folder = files::writablePath();
        store = makeFileCredentialStore(folder);
    }
    return *store;
}

} // namespace engine
