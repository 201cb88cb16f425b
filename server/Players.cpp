#include "server/Players.h"

#include <google/protobuf/text_format.h>
#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <sstream>

namespace server {

namespace {

std::string randomBytes(size_t count)
{
    std::string bytes(count, '\0');
    RAND_bytes(reinterpret_cast<unsigned char*>(bytes.data()), static_cast<int>(count));
    return bytes;
}

std::string hashOf(const std::string& password, const std::string& salt)
{
    constexpr int kRounds = 20000;
    std::string hash(32, '\0');
    PKCS5_PBKDF2_HMAC(password.data(), static_cast<int>(password.size()), reinterpret_cast<const unsigned char*>(salt.data()),
                      static_cast<int>(salt.size()), kRounds, EVP_sha256(), static_cast<int>(hash.size()),
                      reinterpret_cast<unsigned char*>(hash.data()));
    return hash;
}

} // namespace

Players::Players(const std::string& path) : m_path(path)
{
    std::ifstream file(m_path, std::ios::binary);
    std::stringstream text;
    text << file.rdbuf();
    if (google::protobuf::TextFormat::ParseFromString(text.str(), &m_world)) return;
    // Never writes over what it could not read.
    std::filesystem::rename(m_path, m_path + ".broken");
    m_world.Clear();
}

const saved::Account* Players::account(const std::string& name) const
{
    const auto& all = m_world.accounts();
    const auto it = std::find_if(all.begin(), all.end(), [&](const saved::Account& a) { return a.name() == name; });
    return it == all.end() ? nullptr : &*it;
}

bool Players::hasAccount(const std::string& name) const { return account(name) != nullptr; }

bool Players::addAccount(const std::string& name, const std::string& password)
{
    if (name.empty() || name.size() > 64 || password.empty() || hasAccount(name)) return false;
    saved::Account* fresh = m_world.add_accounts();
    fresh->set_name(name);
    setPassword(*fresh, password);
    changed();
    return true;
}

void Players::setPassword(saved::Account& account, const std::string& password)
{
    account.set_salt(randomBytes(16));
    account.set_hash(hashOf(password, account.salt()));
}

std::string Players::renewPassword(const std::string& name)
{
    std::string password;
    for (const char byte : randomBytes(16)) password += static_cast<char>('a' + (static_cast<unsigned char>(byte) & 15));
    if (addAccount(name, password)) return password;
    for (saved::Account& known : *m_world.mutable_accounts())
        if (known.name() == name) setPassword(known, password);
    changed();
    return password;
}

bool Players::isPassword(const std::string& name, const std::string& password) const
{
    const saved::Account* known = account(name);
    if (!known) return false;
    const std::string hash = hashOf(password, known->salt());
    return hash.size() == known->hash().size() && CRYPTO_memcmp(hash.data(), known->hash().data(), hash.size()) == 0;
}

saved::Player* Players::find(int64_t id)
{
    auto& all = *m_world.mutable_players();
    const auto it = std::find_if(all.begin(), all.end(), [&](const saved::Player& p) { return p.human().id() == id; });
    return it == all.end() ? nullptr : &*it;
}

saved::Player& Players::add(const std::string& owner)
{
    saved::Player& player = *m_world.add_players();
    player.set_account(owner);
    player.mutable_human()->set_id(newId());
    changed();
    return player;
}

void Players::remove(int64_t id)
{
    auto& all = *m_world.mutable_players();
    for (int i = all.size() - 1; i >= 0; --i)
        if (all.Get(i).human().id() == id) all.DeleteSubrange(i, 1);
    changed();
}

int64_t Players::newId()
{
    m_world.set_lastid(m_world.lastid() + 1);
    return m_world.lastid();
}

void Players::save()
{
    if (!m_changed || m_path.empty()) return;
    std::string text;
    google::protobuf::TextFormat::PrintToString(m_world, &text);
    const std::string fresh = m_path + ".new";
    std::ofstream file(fresh, std::ios::binary);
    file << text;
    file.close();
    if (!file) return;
    std::filesystem::rename(fresh, m_path);
    m_changed = false;
}

} // namespace server
