/*
 * Decides whether the bytes of a file may be used as code. A file whose resolved path lies in the
 * packaged root passes by its place alone; for another, the signature beside it must fit the bytes
 * under the packaged public key. A missing key or signature is read as empty and makes the check
 * fail.
 */
#include "engine/files/Signature.h"

#include "engine/files/Files.h"

#include <openssl/evp.h>
#include <openssl/pem.h>

#include <algorithm>
#include <filesystem>
#include <memory>

namespace engine::files {

namespace {

// Makes a freeing function part of the pointer's type, so the pointer needs no room for it and any
// result of the function is dropped.
template <auto Free>
struct Freed {
    template <class T>
    void operator()(T* object) const
    {
        Free(object);
    }
};

bool verify(const std::string& publicKey, std::string_view signature, std::string_view bytes)
{
    // The BIO reads the string's own memory without a copy, so the string must outlive it.
    const std::unique_ptr<BIO, Freed<BIO_free>> text(BIO_new_mem_buf(publicKey.data(), static_cast<int>(publicKey.size())));
    const std::unique_ptr<EVP_PKEY, Freed<EVP_PKEY_free>> key(PEM_read_bio_PUBKEY(text.get(), nullptr, nullptr, nullptr));
    const std::unique_ptr<EVP_MD_CTX, Freed<EVP_MD_CTX_free>> context(EVP_MD_CTX_new());
    const auto data = [](std::string_view s) { return reinterpret_cast<const unsigned char*>(s.data()); };
    // A key of another kind is refused. Ed25519 hashes by itself, hence no digest is named, and it
    // takes the whole message in one call.
    return key && EVP_PKEY_id(key.get()) == EVP_PKEY_ED25519 &&
           EVP_DigestVerifyInit(context.get(), nullptr, nullptr, nullptr, key.get()) == 1 &&
           EVP_DigestVerify(context.get(), data(signature), signature.size(), data(bytes), bytes.size()) == 1;
}

} // namespace

// Links and ".." are followed first: a path may begin with the package and lead out of it.
bool isPackaged(const std::string& fullPath)
{
    std::error_code error;
    const auto root = std::filesystem::canonical(packagedRoot(), error);
    if (error) return false;
    const auto path = std::filesystem::canonical(fullPath, error);
    if (error) return false;
    // Compares whole path parts, not letters: below "/a/game" lies "/a/game/x", but not
    // "/a/game2/x".
    return std::mismatch(root.begin(), root.end(), path.begin(), path.end()).first == root.end();
}

bool isTrusted(const std::string& fullPath, std::string_view bytes)
{
    return isPackaged(fullPath) || verify(read(packagedRoot() + "scripts.pub"), read(fullPath + ".sig"), bytes);
}

} // namespace engine::files
