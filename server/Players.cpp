/*
 * Keeps one saved::World in memory and mirrors it into a Store as rows named by kind and key.
 * Loading puts the rows together again; saving serializes the whole world and writes only the rows
 * that differ from the copy in m_saved. Code that edits the world must therefore call changed(),
 * or save() returns at once and writes nothing. Battle records stay outside the world: they wait
 * in m_newRecords for the next save and are read from the store one by one.
 */
#include "server/Players.h"

#include "server/Texts.h"

#include <google/protobuf/text_format.h>
#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <algorithm>
#include <fstream>
#include <sstream>

namespace server {

namespace {

constexpr size_t kLongestAccount = 64;
// These words are part of each saved row's name; with another word the rows already stored would
// no longer be found.
constexpr const char *kWorld = "world", *kAccount = "account", *kPlayer = "player", *kRecord = "record";

std::string randomBytes(size_t count)
{
    std::string bytes(count, '\0');
    RAND_bytes(reinterpret_cast<unsigned char*>(bytes.data()), static_cast<int>(count));
    return bytes;
}

// PBKDF2 with SHA-256. Neither the rounds nor the length are saved with an account, so changing
// either makes every stored hash fail to match.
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

Players::Players(const std::string& folder) : m_store(folder.empty() ? "" : folder + "/players.db")
{
    // A failed load may have filled part of the world, so both the world and the saved copy are
    // emptied before starting again.
    if (!load()) {
        m_store.beginAnew();
        m_world.Clear();
        m_saved.clear();
    }
    // The text file counts only while the store has given no rows. Once its world has been saved,
    // it is not read again.
    if (m_saved.empty() && !folder.empty()) takeOver(folder + "/players.txt");
}

bool Players::load()
{
    const auto read = [this](const char* kind, const std::function<google::protobuf::Message*()>& place) {
        for (const Store::Row& row : m_store.rowsOf(kind)) {
            if (!place()->ParsePartialFromString(*row.bytes)) return false;
            // Remembered exactly as read, so that the next save() finds an untouched row
            // unchanged.
            m_saved[{kind, row.key}] = *row.bytes;
        }
        return true;
    };
    // The shared row has to come first: parsing clears its target, and would wipe out accounts and
    // players already added to the world.
    if (!read(kWorld, [this] { return &m_world; }) || !read(kAccount, [this] { return m_world.add_accounts(); }) ||
        !read(kPlayer, [this] { return m_world.add_players(); }))
        return false;
    auto& players = *m_world.mutable_players();
    // Keys are text, in which "10" comes before "9", so the order of the ids is restored here.
    // Only pointers are moved, not the players.
    std::sort(players.pointer_begin(), players.pointer_end(), [](auto* a, auto* b) { return a->human().id() < b->human().id(); });
    return true;
}

void Players::takeOver(const std::string& textFile)
{
    std::ifstream file(textFile, std::ios::binary);
    // Having no such file is the usual case and no failure.
    if (!file) return;
    std::stringstream text;
    text << file.rdbuf();
    if (!google::protobuf::TextFormat::ParseFromString(text.str(), &m_world)) {
        m_world.Clear();
        return Store::putAside(textFile);
    }
    // Raises the counter to the highest id in use, whatever the text says: with players 3 and 8
    // and a counter of 0 the next new id is 9.
    for (const saved::Player& player : m_world.players()) m_world.set_lastid(std::max(m_world.lastid(), player.human().id()));
    changed();
}

const saved::Account* Players::account(const std::string& name) const
{
    const auto& all = m_world.accounts();
    const auto it = std::find_if(all.begin(), all.end(), [&](const saved::Account& a) { return a.name() == name; });
    return it == all.end() ? nullptr : &*it;
}

bool Players::hasAccount(const std::string& name) const { return account(name) != nullptr; }

// False for a known name too, which is how renewPassword() tells a new account from an old one.
bool Players::addAccount(const std::string& name, const std::string& password)
{
    if (name.empty() || !isText(name, kLongestAccount) || password.empty() || hasAccount(name)) return false;
    saved::Account* fresh = m_world.add_accounts();
    fresh->set_name(name);
    setPassword(*fresh, password);
    changed();
    return true;
}

void Players::setPassword(saved::Account& account, const std::string& password)
{
    // A new salt each time, so equal passwords do not give equal hashes.
    account.set_salt(randomBytes(16));
    account.set_hash(hashOf(password, account.salt()));
}

std::string Players::renewPassword(const std::string& name)
{
    std::string password;
    // The low four bits of a byte choose a letter from 'a' to 'p': 0x2F gives 15 and so 'p'. All
    // sixteen letters are equally likely.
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
    // The sizes are compared first because CRYPTO_memcmp reads that many bytes from both sides. It
    // takes the same time wherever they differ.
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
    // Runs backwards, so that a deletion does not shift the entries still to be looked at.
    for (int i = all.size() - 1; i >= 0; --i)
        if (all.Get(i).human().id() == id) all.DeleteSubrange(i, 1);
    changed();
}

// Counts up before it returns, so the first id is 1 and 0 stays free for "nobody", as
// World::clientOf() takes it. The caller has to call changed().
int64_t Players::newId()
{
    m_world.set_lastid(m_world.lastid() + 1);
    return m_world.lastid();
}

Players::Rows Players::rows()
{
    Rows all;
    for (const saved::Account& each : m_world.accounts()) all[{kAccount, each.name()}] = each.SerializePartialAsString();
    for (const saved::Player& each : m_world.players()) all[{kPlayer, std::to_string(each.human().id())}] = each.SerializePartialAsString();
    // The rest is one row; the two lists step aside for it, without a copy.
    saved::World lists;
    const auto swapLists = [&] {
        lists.mutable_accounts()->Swap(m_world.mutable_accounts());
        lists.mutable_players()->Swap(m_world.mutable_players());
    };
    swapLists();
    all[{kWorld, "shared"}] = m_world.SerializePartialAsString();
    // Puts both lists back. Nothing may return between the two swaps, or the world would lose its
    // accounts and players.
    swapLists();
    return all;
}

bool Players::save()
{
    if (!m_changed) return true;
    Rows now = rows();
    std::vector<Store::Row> changes;
    for (const auto& [name, bytes] : now)
        if (const auto it = m_saved.find(name); it == m_saved.end() || it->second != bytes)
            changes.push_back({name.first, name.second, bytes});
    // A row that was saved and is gone from the world is handed over without bytes.
    for (const auto& [name, bytes] : m_saved)
        if (!now.contains(name)) changes.push_back({name.first, name.second, {}});
    // Records are not in m_saved, so the loop above never takes an older one for removed.
    for (const auto& [id, record] : m_newRecords) changes.push_back({kRecord, std::to_string(id), record});
    // After a failure the saved copy, the new records and the mark all stay, so the next call
    // tries the same changes again.
    if (!m_store.write(changes)) return false;
    m_saved = std::move(now);
    m_newRecords.clear();
    m_changed = false;
    return true;
}

void Players::saveRecord(int64_t id, const std::string& record)
{
    m_newRecords[id] = record;
    changed();
}

std::string Players::loadRecord(int64_t id)
{
    // A record not yet saved is found only here.
    const auto fresh = m_newRecords.find(id);
    return fresh != m_newRecords.end() ? fresh->second : m_store.read(kRecord, std::to_string(id)).value_or("");
}

} // namespace server
