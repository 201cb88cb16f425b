#include "engine/files/Archive.h"

#include <minizip/unzip.h>
#include <zlib.h>

#include <cstdlib>
#include <cstring>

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

} // namespace

bool readZip(std::string_view bytes, const std::function<void(Entry&&)>& each, size_t limit)
{
    Block block{bytes};
    zlib_filefunc64_def functions{openBlock, readBlock, writeBlock, tellBlock, seekBlock, closeBlock, errorBlock, &block};
    unzFile zip = unzOpen2_64("", &functions);
    if (!zip) return false;
    size_t total = 0;
    int status = unzGoToFirstFile(zip);
    for (; status == UNZ_OK; status = unzGoToNextFile(zip)) {
        unz_file_info64 info;
        char name[1024];
        if (unzGetCurrentFileInfo64(zip, &info, name, sizeof name, nullptr, 0, nullptr, 0) != UNZ_OK) break;
        if (info.size_filename >= sizeof name || info.uncompressed_size > limit - total) break;
        if (info.size_filename && name[info.size_filename - 1] == '/') continue;
        total += info.uncompressed_size;
        Entry entry{name, std::string(info.uncompressed_size, '\0')};
        if (unzOpenCurrentFile(zip) != UNZ_OK) break;
        const int read = unzReadCurrentFile(zip, entry.bytes.data(), static_cast<unsigned>(entry.bytes.size()));
        // Closing checks the sum of the content.
        if (read != static_cast<int>(entry.bytes.size()) || unzCloseCurrentFile(zip) != UNZ_OK) break;
        each(std::move(entry));
    }
    unzClose(zip);
    return status == UNZ_END_OF_LIST_OF_FILE;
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
