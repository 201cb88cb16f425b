#include "engine/files/Archive.h"

#include "engine/files/Files.h"

#include <minizip/unzip.h>
#include <zlib.h>

#include <cstdlib>
#include <cstring>
#include <fstream>
#include <memory>

namespace engine::archive {

namespace {

// Lets the archive reader work on a block of memory.
struct Block { std::string_view bytes; size_t at = 0; };

voidpf openBlock(voidpf opaque, const void*, int) { return opaque; }
uLong readBlock(voidpf, voidpf stream, void* buffer, uLong size)
{
    auto* block = static_cast<Block*>(stream);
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
    if (target > block->bytes.size()) return -1;
    block->at = target;
    return 0;
}
int closeBlock(voidpf, voidpf) { return 0; }
int errorBlock(voidpf, voidpf) { return 0; }

struct ZipEnd { void operator()(unzFile zip) const { unzClose(zip); } };
using Zip = std::unique_ptr<void, ZipEnd>;

// Deflated data grows at most so much; an entry that claims more is not believed, and no memory taken for it.
constexpr uint64_t kLargestGrowth = 1032;

bool leadsOut(const std::string& name)
{
    return name.starts_with('/') || ('/' + name + '/').find("/../") != std::string::npos;
}

// The entry where the archive stands; closing it checks the sum of its content.
bool unpackEntry(unzFile zip, const std::string& folder)
{
    unz_file_info64 info;
    char text[512];
    if (unzGetCurrentFileInfo64(zip, &info, text, sizeof text, nullptr, 0, nullptr, 0) != UNZ_OK || info.size_filename >= sizeof text) return false;
    const std::string name = text;
    if (leadsOut(name)) return false;
    const std::string path = folder + name;
    if (!files::createFolder(path.substr(0, path.rfind('/') + 1))) return false;
    if (name.ends_with('/')) return true;

    std::ofstream file(path, std::ios::binary | std::ios::trunc);
    if (!file || unzOpenCurrentFile(zip) != UNZ_OK) return false;
    char buffer[8192];
    int count = 0;
    while ((count = unzReadCurrentFile(zip, buffer, sizeof buffer)) > 0 && file) file.write(buffer, count);
    file.close();
    return unzCloseCurrentFile(zip) == UNZ_OK && count == 0 && file;
}

} // namespace

bool readZip(std::string_view bytes, const std::function<void(Entry&&)>& each, size_t limit)
{
    Block block{bytes};
    zlib_filefunc64_def functions{openBlock, readBlock, writeBlock, tellBlock, seekBlock, closeBlock, errorBlock, &block};
    const Zip zip(unzOpen2_64("", &functions));
    if (!zip) return false;
    size_t total = 0;
    int status = unzGoToFirstFile(zip.get());
    for (; status == UNZ_OK; status = unzGoToNextFile(zip.get())) {
        unz_file_info64 info;
        char name[1024];
        if (unzGetCurrentFileInfo64(zip.get(), &info, name, sizeof name, nullptr, 0, nullptr, 0) != UNZ_OK) return false;
        if (info.size_filename >= sizeof name || info.uncompressed_size > limit - total) return false;
        if (info.uncompressed_size > bytes.size() * kLargestGrowth) return false;
        if (info.size_filename && name[info.size_filename - 1] == '/') continue;
        total += info.uncompressed_size;
        Entry entry{name, std::string(info.uncompressed_size, '\0')};
        if (unzOpenCurrentFile(zip.get()) != UNZ_OK) return false;
        const int read = unzReadCurrentFile(zip.get(), entry.bytes.data(), static_cast<unsigned>(entry.bytes.size()));
        // Closing checks the sum of the content.
        if (unzCloseCurrentFile(zip.get()) != UNZ_OK || read != static_cast<int>(entry.bytes.size())) return false;
        each(std::move(entry));
    }
    return status == UNZ_END_OF_LIST_OF_FILE;
}

bool unpackZip(const std::string& zipPath, const std::string& folder, const std::function<void(int, int)>& progress)
{
    const Zip zip(unzOpen64(zipPath.c_str()));
    unz_global_info64 info;
    if (!zip || unzGetGlobalInfo64(zip.get(), &info) != UNZ_OK) return false;
    const int count = static_cast<int>(info.number_entry);
    progress(0, count);
    for (int done = 0; done < count; progress(++done, count))
        if ((done > 0 && unzGoToNextFile(zip.get()) != UNZ_OK) || !unpackEntry(zip.get(), folder)) return false;
    return true;
}

std::string gzip(std::string_view bytes)
{
    z_stream stream{};
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, 15 + 16, 8, Z_DEFAULT_STRATEGY) != Z_OK) return {};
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
    if (bytes.size() < 2 || bytes[0] != '\x1f' || bytes[1] != '\x8b') return std::string(bytes);
    z_stream stream{};
    if (inflateInit2(&stream, 15 + 16) != Z_OK) return {};
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    stream.avail_in = static_cast<unsigned>(bytes.size());
    std::string content;
    char buffer[16384];
    int status = Z_OK;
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
