#include "engine/text/SystemFonts.h"

#include "engine/base/Format.h"
#include "engine/files/Files.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H

#include <sys/utsname.h>

#include <map>

namespace engine {

namespace {

constexpr bool isEmoji(char32_t c) { return c >= 0x1f000 && c < 0x1fb00; }

// Phones have no configuration that would name their fonts, nor a folder to remember them in: reading them all holds a frame.
// The folder's time may outlast an update of the system, which the system's own version tells.
FcBool addPhoneFonts()
{
    FcConfig* config = FcInitLoadConfig();
    utsname system{};
    ::uname(&system);
    const std::string folders =
        format("<fontconfig><dir>/system/fonts</dir><cachedir>%sfonts/%s</cachedir></fontconfig>", files::writablePath(), system.version);
    return FcConfigParseAndLoadFromMemory(config, reinterpret_cast<const FcChar8*>(folders.c_str()), FcTrue) && FcConfigSetCurrent(config);
}

// All of them, the nearest to the family first.
const FcFontSet* sortedFor(const char* family)
{
    FcPattern* wanted = FcNameParse(reinterpret_cast<const FcChar8*>(family));
    FcConfigSubstitute(nullptr, wanted, FcMatchPattern);
    FcDefaultSubstitute(wanted);
    FcResult result;
    const FcFontSet* fonts = FcFontSort(nullptr, wanted, FcFalse, nullptr, &result);
    FcPatternDestroy(wanted);
    return fonts;
}

bool hasCharacter(const FcPattern* font, char32_t character)
{
    FcCharSet* characters = nullptr;
    return FcPatternGetCharSet(font, FC_CHARSET, 0, &characters) == FcResultMatch && FcCharSetHasChar(characters, character);
}

// Such files are large: the library reads only what is asked for.
FT_Face open(const FcPattern* font, FT_Library library)
{
    FcChar8* path = nullptr;
    int index = 0;
    FT_Face face = nullptr;
    FcPatternGetInteger(font, FC_INDEX, 0, &index);
    // A number below 0 stands for all weights at once; each is listed for itself too.
    if (index < 0 || FcPatternGetString(font, FC_FILE, 0, &path) != FcResultMatch) return nullptr;
    if (FT_New_Face(library, reinterpret_cast<const char*>(path), index, &face) != 0) return nullptr;
    if (FT_IS_SCALABLE(face) || (FT_HAS_COLOR(face) && FT_Select_Size(face, 0) == 0)) return face;
    FT_Done_Face(face);
    return nullptr;
}

} // namespace

FT_Face systemFaceWith(char32_t character, FT_Library library)
{
    [[maybe_unused]] static const FcBool hasPhoneFonts = addPhoneFonts();
    static const FcFontSet* const letters = sortedFor("sans-serif");
    static const FcFontSet* const emoji = sortedFor("emoji:color=true");
    static auto* faces = new std::map<const FcPattern*, FT_Face>(); // null for one that cannot be used
    const FcFontSet* fonts = isEmoji(character) ? emoji : letters;
    for (int i = 0; fonts && i < fonts->nfont; ++i) {
        const FcPattern* font = fonts->fonts[i];
        if (!hasCharacter(font, character)) continue;
        const auto [entry, fresh] = faces->try_emplace(font);
        if (fresh) entry->second = open(font, library);
        if (entry->second) return entry->second;
    }
    return nullptr;
}

} // namespace engine
