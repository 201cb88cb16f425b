/*
 * Reads zip archives from memory into a list of entries, unpacks zip files from disk into a
 * folder, and packs and unpacks gzip data. For archives in memory, a set of callbacks lets minizip
 * read a Block as if it were a file. Both zip paths walk the entries in order and stop at the
 * first fault, whose text goes up to the public function to be logged. The gzip functions log
 * nothing and answer a failure with an empty string.
 */
#include "engine/files/Archive.h"

#include "engine/base/Log.h"
#include "engine/files/Files.h"

#include <minizip/unzip.h>
#include <zlib.h>

#include <cstdlib>
#include <cstring>
#include <memory>

namespace engine::archive {

namespace {

// Lets the archive reader work on a block of memory.
struct Block {
    // Only a view: the bytes must outlive the open archive.
    std::string_view bytes;
    size_t at = 0;
};

// The opaque pointer is the Block itself and serves as the stream; the path is ignored.
voidpf openBlock(voidpf opaque, const void*, int) { return opaque; }
uLong readBlock(voidpf, voidpf stream, void* buffer, uLong size)
{
    auto* block = static_cast<Block*>(stream);
    // The subtraction cannot wrap, since seekBlock() never lets the position pass the end. A read
    // near the end gives fewer bytes than asked.
    const size_t count = std::min<size_t>(size, block->bytes.size() - block->at);
    std::memcpy(buffer, block->bytes.data() + block->at, count);
    block->at += count;
    return count;
}
uLong writeBlock(voidpf, voidpf, const void*, uLong) { return 0; }
ZPOS64_T tellBlock(voidpf, voidpf stream) { return static_cast<Block*>(stream)->at; }
long seekBlock(voidpf, voidpf stream, ZPOS64_T offset, int origin)
{
    auto* block = static_cast<Block*>(stream);
    const size_t base = origin == ZLIB_FILEFUNC_SEEK_CUR ? block->at : origin == ZLIB_FILEFUNC_SEEK_END ? block->bytes.size() : 0;
    const size_t target = base + offset;
    // The end itself is a valid place, so seeking there and asking tellBlock() gives the size.
    if (target > block->bytes.size()) return -1;
    block->at = target;
    return 0;
}
int closeBlock(voidpf, voidpf) { return 0; }
int errorBlock(voidpf, voidpf) { return 0; }

// unique_ptr skips this for null, so an archive that failed to open is not closed.
struct ZipEnd {
    void operator()(unzFile zip) const { unzClose(zip); }
};
using Zip = std::unique_ptr<void, ZipEnd>;

// Deflated data grows at most so much; an entry that claims more is not believed, and no memory taken for it.
constexpr uint64_t kLargestGrowth = 1032;

// The slashes put round the name let one search find .. at its start, middle or end: a/.. becomes
// /a/../ and is caught, while a..b passes.
bool leadsOut(const std::string& name) { return name.starts_with('/') || ('/' + name + '/').find("/../") != std::string::npos; }

// What went wrong, for the log; empty = nothing.
using Fault = std::string;

constexpr const char* kNoList = "its list of files is missing or damaged";

// The entry where the archive stands; closing it checks the sum of its content.
Fault unpackEntry(unzFile zip, const std::string& folder)
{
    unz_file_info64 info;
    char text[512];
    // minizip ends the name with a zero only where there is room for it, so a name of 512 bytes or
    // more is refused before text is read as a string.
    if (unzGetCurrentFileInfo64(zip, &info, text, sizeof text, nullptr, 0, nullptr, 0) != UNZ_OK || info.size_filename >= sizeof text)
        return kNoList;
    const std::string name = text;
    if (leadsOut(name)) return name + " leads out of the folder";
    const std::string path = folder + name;
    // The folder is put in front as it is, so it must end with a slash. For out/ and a/b.txt this
    // makes out/a/. An entry that is itself a folder is finished after this step.
    if (!files::createFolder(path.substr(0, path.rfind('/') + 1))) return "no folder can be made for " + name;
    if (name.ends_with('/')) return {};

    if (unzOpenCurrentFile(zip) != UNZ_OK) return name + " is damaged";
    files::Draft file(path);
    char buffer[8192];
    int count = 0;
    while ((count = unzReadCurrentFile(zip, buffer, sizeof buffer)) > 0) file.add({buffer, static_cast<size_t>(count)});
    // A count below 0 means that reading failed. Closing comes before keep(), so content with a
    // wrong sum is not kept.
    if (unzCloseCurrentFile(zip) != UNZ_OK || count != 0) return name + " is damaged";
    return file.keep() ? Fault() : name + " cannot be written";
}

Fault unpackEntries(unzFile zip, const std::string& folder, const std::function<void(int, int)>& progress)
{
    unz_global_info64 info;
    if (!zip || unzGetGlobalInfo64(zip, &info) != UNZ_OK) return kNoList;
    const int count = static_cast<int>(info.number_entry);
    // Called without a test, so progress must hold a function. It hears 0 first, then the new
    // count after each unpacked entry.
    progress(0, count);
    for (int done = 0; done < count; progress(++done, count)) {
        // Opening has already gone to the first entry, so only later ones need a step.
        if (done > 0 && unzGoToNextFile(zip) != UNZ_OK) return kNoList;
        if (Fault fault = unpackEntry(zip, folder); !fault.empty()) return fault;
    }
    return {};
}

Fault readEntries(unzFile zip, size_t room, std::vector<Entry>& entries)
{
    if (!zip) return kNoList;
    int status = unzGoToFirstFile(zip);
    for (; status == UNZ_OK; status = unzGoToNextFile(zip)) {
        unz_file_info64 info;
        char name[1024];
        if (unzGetCurrentFileInfo64(zip, &info, name, sizeof name, nullptr, 0, nullptr, 0) != UNZ_OK || info.size_filename >= sizeof name)
            return kNoList;
        if (info.size_filename && name[info.size_filename - 1] == '/') continue;
        // The room is shared by all entries: of 100 bytes, an entry of 60 leaves 40, and a next
        // one of 50 is refused. The test comes before the string is made, so a false size takes no
        // memory.
        if (info.uncompressed_size > room) return std::string(name) + " is too large";
        room -= info.uncompressed_size;
        Entry& entry = entries.emplace_back(Entry{name, std::string(info.uncompressed_size, '\0')});
        if (unzOpenCurrentFile(zip) != UNZ_OK) return entry.name + " is damaged";
        const int read = unzReadCurrentFile(zip, entry.bytes.data(), static_cast<unsigned>(entry.bytes.size()));
        if (unzCloseCurrentFile(zip) != UNZ_OK || read != static_cast<int>(entry.bytes.size())) return entry.name + " is damaged";
    }
    // Any status but the end of the list means that the walk broke off early.
    return status == UNZ_END_OF_LIST_OF_FILE ? Fault() : kNoList;
}

} // namespace

std::optional<std::vector<Entry>> readZip(std::string_view bytes, const std::string& name, size_t limit)
{
    // Stands before zip, so that it is destroyed after it: the open archive points here until it
    // is closed.
    Block block{bytes};
    zlib_filefunc64_def functions{openBlock, readBlock, writeBlock, tellBlock, seekBlock, closeBlock, errorBlock, &block};
    const Zip zip(bytes.empty() ? nullptr : unzOpen2_64("", &functions));
    std::vector<Entry> entries;
    // An archive of 100 bytes may yield 103200 in all, or the limit if that is less.
    const Fault fault = readEntries(zip.get(), std::min<uint64_t>(limit, bytes.size() * kLargestGrowth), entries);
    if (fault.empty()) return entries;
    log("archive %s is broken: %s", name, fault);
    return std::nullopt;
}

bool unpackZip(const std::string& zipPath, const std::string& folder, const std::function<void(int, int)>& progress)
{
    const Zip zip(unzOpen64(zipPath.c_str()));
    // Files unpacked before a fault stay in the folder.
    const Fault fault = unpackEntries(zip.get(), folder, progress);
    if (!fault.empty()) log("archive %s cannot be unpacked: %s", zipPath, fault);
    return fault.empty();
}

std::string gzip(std::string_view bytes)
{
    z_stream stream{};
    // 15 is the largest window; the added 16 asks zlib for a gzip header and trailer.
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, 15 + 16, 8, Z_DEFAULT_STRATEGY) != Z_OK) return {};
    // Room for the worst case, so that a single deflate() call can finish the stream.
    std::string packed(deflateBound(&stream, bytes.size()), '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    stream.avail_in = static_cast<unsigned>(bytes.size());
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = static_cast<unsigned>(packed.size());
    const int status = deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return status == Z_STREAM_END ? packed : std::string();
}

std::string gunzip(std::string_view bytes, size_t limit)
{
    // Data without the two bytes that begin every gzip stream count as not packed and are returned
    // as they are.
    if (bytes.size() < 2 || bytes[0] != '\x1f' || bytes[1] != '\x8b') return std::string(bytes);
    z_stream stream{};
    if (inflateInit2(&stream, 15 + 16) != Z_OK) return {};
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    stream.avail_in = static_cast<unsigned>(bytes.size());
    std::string content;
    char buffer[16384];
    int status = Z_OK;
    // Content may pass the limit by at most one buffer before the loop stops, and is then thrown
    // away. Data that break off end the loop too: without input inflate() gives Z_BUF_ERROR, and
    // the result is empty.
    while (status == Z_OK && content.size() <= limit) {
        stream.next_out = reinterpret_cast<Bytef*>(buffer);
        stream.avail_out = sizeof buffer;
        status = inflate(&stream, Z_NO_FLUSH);
        content.append(buffer, sizeof buffer - stream.avail_out);
    }
    inflateEnd(&stream);
    return status == Z_STREAM_END && content.size() <= limit ? content : std::string();
}

} // namespace engine::archive
