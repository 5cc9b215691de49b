/*
 * Keeps the colour sources in three groups and finds them by name, by colour or by a reference
 * with a group's name. Each group is made on first use and owns its sources; two fill themselves
 * from the tables here, and the third starts empty and grows through `add`. The searches of all
 * groups share one loop over `count` and `at`, so a source's position decides which one wins when
 * several match. A reference made by a group leads back to it through `findColourSource`.
 */
#include "widgets/graphics/colour_groups.h"

#include "framework/base/string_list.h"
#include "widgets/graphics/theme.h"

namespace qwx {

using quor::ColourRgba;
using quor::String;

namespace {

// The position of a name is its `wxSystemColour` value, so entries must not be sorted or moved.
constexpr const char* systemColourNames[] = {
    "Scrollbar",
    "Desktop",
    "ActiveCaption",
    "InactiveCaption",
    "Menu",
    "Window",
    "WindowFrame",
    "MenuText",
    "WindowText",
    "CaptionText",
    "ActiveBorder",
    "InactiveBorder",
    "AppWorkspace",
    "Highlight",
    "HighlightText",
    "ButtonFace",
    "ButtonShadow",
    "GrayText",
    "ButtonText",
    "InactiveCaptionText",
    "ButtonHighlight",
    "ControlDark",
    "ControlLight",
    "InfoText",
    "InfoBackground",
    "ListBox",
    "HotLight",
    "ActiveCaptionGradient",
    "InactiveCaptionGradient",
    "MenuHighlight",
    "MenuBar",
};
// This checks only the number of names, not their order. A missing name would shift all that
// follow it.
static_assert(std::size(systemColourNames) == wxSYS_COLOUR_MENUBAR + 1);

// The colour is written as 0xRRGGBB, without alpha; the group adds that when it creates the
// source.
struct NamedColour {
    const char* name;
    uint32_t rgb;
};

// The colours of the web, and some of the program's own. If a colour has two names, the user sees the first
// one.
constexpr NamedColour namedColours[] = {
    {"AliceBlue", 0xF0F8FF},
    {"AntiqueWhite", 0xFAEBD7},
    {"Aqua", 0x00FFFF},
    {"Aquamarine", 0x7FFFD4},
    {"Azure", 0xF0FFFF},
    {"Beige", 0xF5F5DC},
    {"Bisque", 0xFFE4C4},
    {"Black", 0x000000},
    {"BlanchedAlmond", 0xFFEBCD},
    {"Blue", 0x0000FF},
    {"BlueViolet", 0x8A2BE2},
    {"Brown", 0xA52A2A},
    {"Burlywood", 0xDEB887},
    {"CadetBlue", 0x5F9EA0},
    {"Chartreuse", 0x7FFF00},
    {"Chocolate", 0xD2691E},
    {"Coral", 0xFF7F50},
    {"CornflowerBlue", 0x6495ED},
    {"Cornsilk", 0xFFF8DC},
    {"Crimson", 0xDC143C},
    {"Cyan", 0x00FFFF},
    {"DarkBlue", 0x00008B},
    {"DarkCyan", 0x008B8B},
    {"DarkGoldenRod", 0xB8860B},
    {"DarkGray", 0xA9A9A9},
    {"DarkGreen", 0x006400},
    {"DarkKhaki", 0xBDB76B},
    {"DarkMagenta", 0x8B008B},
    {"DarkOliveGreen", 0x556B2F},
    {"DarkOrange", 0xFF8C00},
    {"DarkOrchid", 0x9932CC},
    {"DarkRed", 0x8B0000},
    {"DarkSalmon", 0xE9967A},
    {"DarkSeaGreen", 0x8FBC8B},
    {"DarkSlateBlue", 0x483D8B},
    {"DarkSlateGray", 0x2F4F4F},
    {"DarkTurquoise", 0x00CED1},
    {"DarkViolet", 0x9400D3},
    {"DeepPink", 0xFF1493},
    {"DeepSkyBlue", 0x00BFFF},
    {"DimGray", 0x696969},
    {"DodgerBlue", 0x1E90FF},
    {"FireBrick", 0xB22222},
    {"FloralWhite", 0xFFFAF0},
    {"ForestGreen", 0x228B22},
    {"Fuchsia", 0xFF00FF},
    {"Gainsboro", 0xDCDCDC},
    {"Charcoal", 0x2C3B3E},
    {"CharcoalDark", 0x161D1F},
    {"CharcoalMediumLight", 0x4A6368},
    {"CharcoalLight", 0x618289},
    {"GoldenYellow", 0xFDB813},
    {"GhostWhite", 0xF8F8FF},
    {"Gold", 0xFFD700},
    {"GoldenRod", 0xDAA520},
    {"Gray", 0x808080},
    {"Green", 0x008000},
    {"GreenYellow", 0xADFF2F},
    {"HoneyDew", 0xF0FFF0},
    {"HotPink", 0xFF69B4},
    {"IndianRed", 0xCD5C5C},
    {"Indigo", 0x4B0082},
    {"Ivory", 0xFFFFF0},
    {"Khaki", 0xF0E68C},
    {"Lavender", 0xE6E6FA},
    {"LavenderBlush", 0xFFF0F5},
    {"Lawngreen", 0x7CFC00},
    {"LemonChiffon", 0xFFFACD},
    {"LightBlue", 0xADD8E6},
    {"LightCoral", 0xF08080},
    {"LightCyan", 0xE0FFFF},
    {"LightGoldenRodYellow", 0xFAFAD2},
    {"LightGreen", 0x90EE90},
    {"LightGray", 0xD3D3D3},
    {"LightPink", 0xFFB6C1},
    {"LightSalmon", 0xFFA07A},
    {"LightSeaGreen", 0x20B2AA},
    {"LightSkyBlue", 0x87CEFA},
    {"LightSlateGray", 0x778899},
    {"LightSteelBlue", 0xB0C4DE},
    {"LightYellow", 0xFFFFE0},
    {"Lime", 0x00FF00},
    {"LimeGreen", 0x32CD32},
    {"Linen", 0xFAF0E6},
    {"Magenta", 0xFF00FF},
    {"Maroon", 0x800000},
    {"MediumAquamarine", 0x66CDAA},
    {"MediumBlue", 0x0000CD},
    {"MediumOrchid", 0xBA55D3},
    {"MediumPurple", 0x9370DB},
    {"MediumSeaGreen", 0x3CB371},
    {"MediumSlateBlue", 0x7B68EE},
    {"MediumSpringGreen", 0x00FA9A},
    {"MediumTurquoise", 0x48D1CC},
    {"MediumVioletRed", 0xC71585},
    {"MidnightBlue", 0x191970},
    {"MintCream", 0xF5FFFA},
    {"MistyRose", 0xFFE4E1},
    {"Moccasin", 0xFFE4B5},
    {"NavajoWhite", 0xFFDEAD},
    {"Navy", 0x000080},
    {"Navyblue", 0x9FAFDF},
    {"OldLace", 0xFDF5E6},
    {"Olive", 0x808000},
    {"OliveDrab", 0x6B8E23},
    {"Orange", 0xFFA500},
    {"OrangeRed", 0xFF4500},
    {"Orchid", 0xDA70D6},
    {"PaleGoldenRod", 0xEEE8AA},
    {"PaleGreen", 0x98FB98},
    {"PaleTurquoise", 0xAFEEEE},
    {"PaleVioletRed", 0xDB7093},
    {"PapayaWhip", 0xFFEFD5},
    {"PeachPuff", 0xFFDAB9},
    {"Peru", 0xCD853F},
    {"Pink", 0xFFC0CB},
    {"Plum", 0xDDA0DD},
    {"PowderBlue", 0xB0E0E6},
    {"Purple", 0x800080},
    {"Red", 0xFF0000},
    {"RosyBrown", 0xBC8F8F},
    {"RoyalBlue", 0x4169E1},
    {"SaddleBrown", 0x8B4513},
    {"Salmon", 0xFA8072},
    {"SandyBrown", 0xF4A460},
    {"SeaGreen", 0x2E8B57},
    {"SeaShell", 0xFFF5EE},
    {"Sienna", 0xA0522D},
    {"Silver", 0xC0C0C0},
    {"SkyBlue", 0x87CEEB},
    {"SlateBlue", 0x6A5ACD},
    {"SlateGray", 0x708090},
    {"Snow", 0xFFFAFA},
    {"SpringGreen", 0x00FF7F},
    {"SteelBlue", 0x4682B4},
    {"Tan", 0xD2B48C},
    {"Teal", 0x008080},
    {"Thistle", 0xD8BFD8},
    {"Tomato", 0xFF6347},
    {"Turquoise", 0x40E0D0},
    {"Violet", 0xEE82EE},
    {"Wheat", 0xF5DEB3},
    {"White", 0xFFFFFF},
    {"WhiteSmoke", 0xF5F5F5},
    {"Yellow", 0xFFFF00},
    {"YellowGreen", 0x9ACD32},
};

// Other names of the program's own colours.
constexpr struct {
    // The target must be a name from the table above, not another alias. The search for an alias
    // starts again with the target, so aliases that led to each other would never end it.
    const char* alias;
    const char* name;
} aliases[] = {
    {"QuorCharcoal", "Charcoal"},
    {"QuorCharcoalDark", "CharcoalDark"},
    {"QuorCharcoalMediumLight", "CharcoalMediumLight"},
    {"QuorCharcoalLight", "CharcoalLight"},
    {"QuorYellow", "GoldenYellow"},
};

// Gives the first match, or nothing if no source matches or the group is empty. Each source is
// dereferenced without a check, so a group must not contain null.
template <typename Matches>
std::optional<int> firstIndex(const ColourGroup& group, Matches matches) {
    for (int index = 0; index < group.count(); ++index)
        if (matches(*group.at(index))) return index;
    return std::nullopt;
}

} // namespace

// Real names come before aliases. "QuorYellow" matches no source in "Named", so the search runs
// again with "GoldenYellow" and returns that index. In a group without "GoldenYellow", the second
// search finds nothing either.
std::optional<int> ColourGroup::indexOfName(const String& name) const {
    const auto found =
        firstIndex(*this, [&](const IColourSource& source) { return source.name().IsSameAs(name, false); });
    if (found) return found;
    for (const auto& each : aliases)
        if (name == each.alias) return indexOfName(each.name);
    return std::nullopt;
}

// The sources are asked for their colours on each call, so the answer can change with the theme.
// For 0x00FFFF in "Named", it is index 2, "Aqua", as "Cyan" comes later in the table.
std::optional<int> ColourGroup::indexOfColour(ColourRgba colour) const {
    return firstIndex(*this, [&](const IColourSource& source) { return source.colour() == colour; });
}

IColourSource* ColourGroup::find(const String& name) const {
    const auto index = indexOfName(name);
    return index ? at(*index) : nullptr;
}

// Whether the source belongs to this group isn't checked. With a source of another group, the text
// would name the wrong place.
String ColourGroup::reference(const IColourSource& source) const {
    return text + "/" + source.name();
}

// The groups are never destroyed, as colours may follow their sources until the program ends.
ColourGroupSystem& ColourGroupSystem::instance() {
    static auto& group = *new ColourGroupSystem;
    return group;
}

// The number of sources so far serves as the next system colour: "Scrollbar" gets 0, "Desktop"
// gets 1. This works because the new source is built before the list grows.
ColourGroupSystem::ColourGroupSystem() : ColourGroup("System") {
    for (const char* name : systemColourNames)
        sources.push_back(
            std::make_unique<ColourSourceSystem>(static_cast<wxSystemColour>(sources.size()), name));
    // A change of the desktop's colours reaches all observers this way, without a call from the
    // program.
    systemColoursChanged().connect(this, &ColourGroupSystem::announceAll);
}

// An index outside the table throws `std::out_of_range`. As nothing is announced here, a theme can
// set many colours first and have them announced together.
void ColourGroupSystem::setOverride(wxSystemColour index, ColourRgba colour) {
    sources.at(index)->replacement = colour;
}

// Each source announces a change, even if its own colour is still the same.
void ColourGroupSystem::announceAll() {
    for (const auto& source : sources) source->announceChange();
}

ColourGroupStatic& ColourGroupStatic::instance() {
    static auto& group = *new ColourGroupStatic;
    return group;
}

// The table has no alpha, so full alpha is added here: 0xFF0000 for "Red" becomes 0xFFFF0000.
// Without it, the colours would be transparent.
ColourGroupStatic::ColourGroupStatic() : ColourGroup("Named") {
    for (const NamedColour& each : namedColours)
        sources.push_back(
            std::make_unique<ColourSourceStatic>(each.name, ColourRgba::fromArgb(0xFF000000 | each.rgb)));
}

ColourGroupPreferences& ColourGroupPreferences::instance() {
    static auto& group = *new ColourGroupPreferences;
    return group;
}

// The group takes ownership. The returned reference stays valid when more sources are added, as
// the list moves only the pointers and not the sources.
ColourSourcePreference& ColourGroupPreferences::add(std::unique_ptr<ColourSourcePreference> source) {
    // Null is refused here because the searches dereference every source.
    if (!source) throw quor::InternalException("A preference needs a colour");
    sources.push_back(std::move(source));
    return *sources.back();
}

// The order counts: a name without a group is looked up in "System" first, and in "Preferences"
// last. A preference with the name of a desktop colour is therefore found only by its full
// reference.
const std::vector<ColourGroup*>& colourGroups() {
    static const std::vector<ColourGroup*> groups{
        &ColourGroupSystem::instance(), &ColourGroupStatic::instance(), &ColourGroupPreferences::instance()};
    return groups;
}

// With exactly two parts, the first one selects the group, in upper or lower case, and the result
// of that group is final. "System/Red" gives null, although "Named" has a "Red". An unknown group
// gives null too.
IColourSource* findColourSource(const String& reference) {
    const quor::StringList parts = quor::split(reference, "/");
    if (parts.size() == 2) {
        for (const ColourGroup* group : colourGroups())
            if (group->name().IsSameAs(parts[0], false)) return group->find(parts[1]);
        return nullptr;
    }
    // Text with any other number of parts is taken as one whole name.
    for (const ColourGroup* group : colourGroups())
        if (IColourSource* found = group->find(reference)) return found;
    return nullptr;
}

} // namespace qwx
