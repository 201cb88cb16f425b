/*
 * Keeps one login in the phone's storage or, when that refuses, in a key file and a sealed file. A
 * save puts the login into `unsaved` first, then tries the phone, then the files, and clears
 * `unsaved` once one of them has taken it. A load asks in the order memory, files, phone, because
 * whatever an earlier one holds is newer than what the later ones hold. The shared `unsaved` has
 * no lock, so calls must not overlap.
 */
#include "engine/files/CredentialStore.h"

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/files/Files.h"
#include "engine/platform/JavaBridge.h"

#include <openssl/evp.h>
#include <openssl/rand.h>
#include <rapidjson/writer.h>

#include <optional>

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

// The key must have 32 bytes, which the caller checks. Each call draws a new nonce, since GCM
// loses its protection when one key meets the same nonce twice. A text of 40 bytes gives 12 + 16 +
// 40 = 68 bytes.
std::string seal(const std::string& key, const std::string& text)
{
    const std::string nonce = randomBytes(kNonce);
    const Cipher cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    std::string tag(kTag, '\0'), sealed(text.size(), '\0');
    int count = 0;
    // The order matters: the tag can only be fetched after the final step. Any failure gives an
    // empty string, which can't be a sealed text, as even an empty login text seals to 28 bytes.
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
    // Missing files are read as empty strings and end here, before the lengths below are
    // subtracted, which would wrap around for fewer than 28 bytes.
    if (key.size() != kKey || sealed.size() < kNonce + kTag) return {};
    std::string tag = sealed.substr(kNonce, kTag);
    std::string text(sealed.size() - kNonce - kTag, '\0');
    const Cipher cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    int count = 0;
    // The nonce lies at the very front, so the sealed text itself is passed for it. The final step
    // compares the tag, which must be set before; until it succeeds the decrypted text is unproven
    // and must not be returned.
    if (!cipher || EVP_DecryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, raw(key), raw(sealed)) != 1 ||
        EVP_DecryptUpdate(cipher.get(), raw(text), &count, raw(sealed) + kNonce + kTag, static_cast<int>(text.size())) != 1 ||
        EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, kTag, tag.data()) != 1 ||
        EVP_DecryptFinal_ex(cipher.get(), raw(text) + count, &count) != 1)
        return {};
    return text;
}

// The login that neither the phone nor the files have taken yet; empty when nothing waits.
std::optional<SavedLogin> unsaved;

std::string keyPath() { return files::writablePath() + "login.key"; }
std::string sealedPath() { return files::writablePath() + "login.sealed"; }

std::optional<SavedLogin> loadFromFiles()
{
    const rapidjson::Document document = parseJson(unseal(files::read(keyPath()), files::read(sealedPath())));
    if (!document.IsObject()) return std::nullopt;
    const auto text = [&](const char* entry) {
        const auto it = document.FindMember(entry);
        return it != document.MemberEnd() && it->value.IsString() ? it->value.GetString() : "";
    };
    return SavedLogin{text("username"), text("password")};
}

// Writes both texts as one JSON object and seals it, so that name and password are replaced
// together.
bool saveToFiles(const SavedLogin& login)
{
    rapidjson::StringBuffer buffer;
    rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
    writer.StartObject();
    for (const auto& [entry, text] : {std::pair("username", &login.userName), std::pair("password", &login.password)}) {
        writer.Key(entry);
        writer.String(text->c_str(), static_cast<rapidjson::SizeType>(text->size()));
    }
    writer.EndObject();

    constexpr int kOwnerOnly = 0600;
    std::string key = files::read(keyPath());
    // A key of another length counts as missing and is replaced. It is written before the sealed
    // text: if the process ends in between, the old sealed text doesn't fit the new key and is
    // read as no login.
    if (key.size() != kKey) {
        key = randomBytes(kKey);
        if (key.empty() || !files::write(keyPath(), key, kOwnerOnly)) return false;
    }
    const std::string sealed = seal(key, {buffer.GetString(), buffer.GetSize()});
    return !sealed.empty() && files::write(sealedPath(), sealed, kOwnerOnly);
}

// Nothing where the app has no such storage, or the phone refuses.
std::optional<std::string> askPhone(const JavaBridge::Call& call)
{
    return JavaBridge::hasMachine() ? JavaBridge::instance().call(call) : std::nullopt;
}

SavedLogin loadFromPhone()
{
    const auto ask = [](const char* entry) { return askPhone({JavaBridge::kGetSavedLogin, {entry}}).value_or(""); };
    return {ask("username"), ask("password")};
}

// The files go only once the phone has the login and gives it back.
bool saveToPhone(const SavedLogin& login)
{
    // The phone's answer alone is not enough, the login is read back and compared. Afterwards the
    // files have to go, because loadLogin prefers them and would return an outdated login.
    if (!askPhone({JavaBridge::kSetSavedLogin, {login.userName, login.password}}) || loadFromPhone() != login) return false;
    files::removeAll(keyPath());
    files::removeAll(sealedPath());
    return true;
}

} // namespace

SavedLogin loadLogin()
{
    if (unsaved) return *unsaved;
    // What lies in the files is the latest: the phone has refused it, or an earlier version of the app had no other place.
    if (const std::optional<SavedLogin> login = loadFromFiles()) {
        // The result may be ignored: when the phone refuses again, the files stay and the next
        // load tries once more.
        saveToPhone(*login);
        return *login;
    }
    return loadFromPhone();
}

bool saveLogin(const SavedLogin& login)
{
    // Set before any attempt, so that loadLogin gives the new login even if both places fail.
    unsaved = login;
    return saveLoginAgain();
}

bool saveLoginAgain()
{
    // The files are tried only when the phone has refused. With nothing waiting this is a success.
    if (unsaved && !saveToPhone(*unsaved) && !saveToFiles(*unsaved)) {
        log("the login cannot be saved");
        return false;
    }
    unsaved.reset();
    return true;
}

} // namespace engine
