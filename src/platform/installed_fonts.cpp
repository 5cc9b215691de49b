#include "platform/installed_fonts.h"

#include <memory>

#include <fontconfig/fontconfig.h>

namespace platform {

namespace {

using Pattern = std::unique_ptr<FcPattern, decltype(&FcPatternDestroy)>;

const FcChar8* fontText(const std::string& text) {
    return reinterpret_cast<const FcChar8*>(text.c_str());
}

bool isGeneric(const std::string& family) {
    return family == "serif" || family == "sans-serif" || family == "monospace";
}

bool hasFamily(const Pattern& font, const std::string& family) {
    FcChar8* name = nullptr;
    for (int i = 0; FcPatternGetString(font.get(), FC_FAMILY, i, &name) == FcResultMatch; ++i)
        if (FcStrCmpIgnoreCase(name, fontText(family)) == 0) return true;
    return false;
}

} // namespace

std::optional<FontFile> findFont(const std::string& family, int weight, bool italic) {
    const Pattern wanted(FcPatternCreate(), FcPatternDestroy);
    FcPatternAddString(wanted.get(), FC_FAMILY, fontText(family));
    FcPatternAddInteger(wanted.get(), FC_WEIGHT, FcWeightFromOpenType(weight));
    FcPatternAddInteger(wanted.get(), FC_SLANT, italic ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
    FcPatternAddBool(wanted.get(), FC_SCALABLE, FcTrue);
    FcConfigSubstitute(nullptr, wanted.get(), FcMatchPattern);
    FcDefaultSubstitute(wanted.get());
    FcResult result = FcResultNoMatch;
    const Pattern font(FcFontMatch(nullptr, wanted.get(), &result), FcPatternDestroy);
    if (!font || (!isGeneric(family) && !hasFamily(font, family))) return std::nullopt;

    FcChar8* path = nullptr;
    int face = 0;
    if (FcPatternGetString(font.get(), FC_FILE, 0, &path) != FcResultMatch) return std::nullopt;
    FcPatternGetInteger(font.get(), FC_INDEX, 0, &face);
    return FontFile{reinterpret_cast<const char*>(path), static_cast<unsigned>(face)};
}

} // namespace platform
