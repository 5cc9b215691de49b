#include "platform/installed_fonts.h"

#include <algorithm>
#include <atomic>
#include <map>
#include <memory>
#include <mutex>
#include <set>
#include <utility>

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
    // A font can have several family names, such as translated ones, so they are compared until
    // one fits or the index runs out.
    for (int i = 0; FcPatternGetString(font.get(), FC_FAMILY, i, &name) == FcResultMatch; ++i)
        if (FcStrCmpIgnoreCase(name, fontText(family)) == 0) return true;
    return false;
}

/// Gives one thread at a time access to a list of the installed fonts. The toolkit's own list can't be
/// shared, since the toolkit reads it without a lock.
class LockedFonts {
  public:
    operator FcConfig*() const {
        // If loading fails, the pointer stays null, and the next use tries again.
        if (!fonts) fonts = FcInitLoadConfigAndFonts();
        return fonts;
    }

    bool addFile(const std::string& path) const {
        const bool isAdded = FcConfigAppFontAddFile(*this, fontText(path));
        // Remembered for `update`, whose new list doesn't contain these files.
        if (isAdded) addedFiles.push_back(path);
        return isAdded;
    }

    /// Reads the fonts again if their folders have changed. Returns true if they have.
    bool update() const {
        if (FcConfigUptoDate(*this)) return false;
        FcConfig* const newFonts = FcInitLoadConfigAndFonts();
        // Without a new list, the old one stays in use.
        if (!newFonts) return false;
        FcConfigDestroy(std::exchange(fonts, newFonts));
        for (const std::string& path : addedFiles) FcConfigAppFontAddFile(fonts, fontText(path));
        return true;
    }

  private:
    // Shared by all objects of this class. An object itself holds only the lock, so a temporary
    // one keeps it until the end of its full expression. A thread must not make a second object
    // while it has one, since the mutex isn't recursive.
    static inline std::mutex mutex;
    static inline FcConfig* fonts = nullptr;
    static inline std::vector<std::string> addedFiles;
    const std::scoped_lock<std::mutex> lock{mutex};
};

Pattern patternOf(const std::string& family, int weight, bool italic) {
    Pattern wanted(FcPatternCreate(), FcPatternDestroy);
    FcPatternAddString(wanted.get(), FC_FAMILY, fontText(family));
    // Fontconfig has its own scale of weights, on which 400 becomes 80 and 700 becomes 200.
    FcPatternAddInteger(wanted.get(), FC_WEIGHT, FcWeightFromOpenType(weight));
    FcPatternAddInteger(wanted.get(), FC_SLANT, italic ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
    FcPatternAddBool(wanted.get(), FC_SCALABLE, FcTrue);
    return wanted;
}

// Also changes the pattern that it is given: the substitutions add related families and default
// values, which `equalFamilies` reads afterwards. The result can be null.
Pattern bestMatch(const Pattern& wanted) {
    const LockedFonts fonts;
    FcConfigSubstitute(fonts, wanted.get(), FcMatchPattern);
    FcDefaultSubstitute(wanted.get());
    FcResult result = FcResultNoMatch;
    return {FcFontMatch(fonts, wanted.get(), &result), FcPatternDestroy};
}

/// Returns the family that a pattern was made for, and all names that the system treats as equal to it.
std::vector<std::string> equalFamilies(const Pattern& wanted) {
    std::vector<std::string> families;
    FcValue name;
    FcValueBinding binding = FcValueBindingWeak;
    // The rules of the configuration add families to the pattern. A weak binding marks a mere
    // fallback, so only the other names are kept, among them the requested one.
    for (int i = 0; FcPatternGetWithBinding(wanted.get(), FC_FAMILY, i, &name, &binding) == FcResultMatch;
         ++i)
        if (binding != FcValueBindingWeak) families.emplace_back(reinterpret_cast<const char*>(name.u.s));
    return families;
}

/// The results of `findStandIn`.
struct StandIns {
    std::mutex mutex;
    std::map<std::string, std::string> byName;
};

StandIns& standIns() {
    static StandIns answers;
    return answers;
}

// Atomic, since `fontUpdateCount` reads it without a lock.
std::atomic<unsigned> updateCount = 0;

int numberOf(const Pattern& font, const char* property, int fallback) {
    // If the property is missing, `fallback` keeps its value and is returned.
    FcPatternGetInteger(font.get(), property, 0, &fallback);
    return fallback;
}

std::optional<FontFile> fileOf(const Pattern& font) {
    FcChar8* path = nullptr;
    if (!font || FcPatternGetString(font.get(), FC_FILE, 0, &path) != FcResultMatch) return std::nullopt;
    // If the system thickens or slants the face, it returns the changed style. But the file's own style is
    // needed.
    FcBool isThickened = FcFalse;
    FcPatternGetBool(font.get(), FC_EMBOLDEN, 0, &isThickened);
    FcMatrix* slant = nullptr;
    FcPatternGetMatrix(font.get(), FC_MATRIX, 0, &slant);
    // If bold is wanted from a family that has only a regular face, Fontconfig may report bold and
    // set FC_EMBOLDEN; the result is then 400. Likewise, a matrix means that the slant is
    // artificial, so the file counts as upright.
    return FontFile{reinterpret_cast<const char*>(path), static_cast<unsigned>(numberOf(font, FC_INDEX, 0)),
                    isThickened ? 400 : FcWeightToOpenType(numberOf(font, FC_WEIGHT, FC_WEIGHT_REGULAR)),
                    !slant && numberOf(font, FC_SLANT, FC_SLANT_ROMAN) != FC_SLANT_ROMAN};
}

} // namespace

std::optional<FontFile> findFont(const std::string& family, int weight, bool italic) {
    const Pattern font = bestMatch(patternOf(family, weight, italic));
    // A match for "serif" carries the name of a real family, so the name is checked only for other
    // families.
    return font && (isGeneric(family) || hasFamily(font, family)) ? fileOf(font) : std::nullopt;
}

std::optional<FontFile> findSimilarFont(const std::string& family, int weight, bool italic) {
    return fileOf(bestMatch(patternOf(family, weight, italic)));
}

std::string findStandIn(const std::string& family) {
    const std::scoped_lock lock(standIns().mutex);
    // This stores an empty answer at once, so later calls return without a search. The lock is
    // held to the end, because `standIn` refers into the map.
    const auto [answer, isNew] = standIns().byName.try_emplace(family);
    std::string& standIn = answer->second;
    if (!isNew || isGeneric(family)) return standIn;
    // The order matters: `bestMatch` adds the equal names to `wanted` before they are read below.
    // If the rules treat B as equal to a missing A, finding B leaves the answer empty, while
    // finding an unrelated C makes it "C".
    const Pattern wanted = patternOf(family, 400, false), font = bestMatch(wanted);
    const auto isEqual = [&](const std::string& equal) { return hasFamily(font, equal); };
    FcChar8* name = nullptr;
    if (font && std::ranges::none_of(equalFamilies(wanted), isEqual) &&
        FcPatternGetString(font.get(), FC_FAMILY, 0, &name) == FcResultMatch)
        standIn = reinterpret_cast<const char*>(name);
    return standIn;
}

std::optional<FontFile> findFontWithCharacter(char32_t character) {
    const std::unique_ptr<FcCharSet, decltype(&FcCharSetDestroy)> needed(FcCharSetCreate(), FcCharSetDestroy);
    FcCharSetAddChar(needed.get(), character);
    const Pattern wanted = patternOf("sans-serif", 400, false);
    FcPatternAddCharSet(wanted.get(), FC_CHARSET, needed.get());
    const Pattern font = bestMatch(wanted);
    FcCharSet* present = nullptr;
    if (!font || FcPatternGetCharSet(font.get(), FC_CHARSET, 0, &present) != FcResultMatch)
        return std::nullopt;
    // The nearest font may still lack the character, so its own set is asked. That set belongs to
    // `font` and isn't freed here.
    return FcCharSetHasChar(present, character) ? fileOf(font) : std::nullopt;
}

std::vector<std::string> fontFamilies() {
    const Pattern wanted(FcPatternCreate(), FcPatternDestroy);
    FcPatternAddBool(wanted.get(), FC_OUTLINE, FcTrue);
    const std::unique_ptr<FcObjectSet, decltype(&FcObjectSetDestroy)> properties(
        FcObjectSetBuild(FC_FAMILY, nullptr), FcObjectSetDestroy);
    const std::unique_ptr<FcFontSet, decltype(&FcFontSetDestroy)> found(
        FcFontList(LockedFonts(), wanted.get(), properties.get()), FcFontSetDestroy);
    // Regular and bold faces usually share a family name, and the set keeps it once, in sorted
    // order.
    std::set<std::string> families;
    for (int font = 0; found && font < found->nfont; ++font) {
        FcChar8* name = nullptr;
        for (int i = 0; FcPatternGetString(found->fonts[font], FC_FAMILY, i, &name) == FcResultMatch; ++i)
            families.emplace(reinterpret_cast<const char*>(name));
    }
    return {families.begin(), families.end()};
}

bool addFontFile(const std::string& path) {
    // Held until the file is added, so that no search can store an answer from the old list after
    // the clearing.
    const std::scoped_lock lock(standIns().mutex);
    standIns().byName.clear();
    return LockedFonts().addFile(path);
}

bool updateFonts() {
    const std::scoped_lock lock(standIns().mutex);
    if (!LockedFonts().update()) return false;
    standIns().byName.clear();
    // Raised after the new list is in place, so whoever sees the new number also gets the new
    // fonts.
    ++updateCount;
    return true;
}

unsigned fontUpdateCount() {
    return updateCount;
}

} // namespace platform
