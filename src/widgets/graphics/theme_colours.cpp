#include "widgets/graphics/theme_colours.h"

#include <memory>
#include <utility>
#include <vector>

#include "widgets/graphics/colour_groups.h"
#include "widgets/graphics/gradient_groups.h"
#include "widgets/graphics/theme.h"

namespace qwx {

namespace {

/// A colour with its values in both themes. Each value is an RGB number, or the name of a desktop colour.
struct ThemeColour {
    const char* name;
    const char* light;
    const char* dark;
};

constexpr ThemeColour themeColours[] = {
    {"AltRowColour", "#F2F2F2", "#2B2B2C"},
    {"MainTabBackground", "#F4F4F4", "System/AppWorkspace"},
    {"StatusBar", "System/ButtonFace", "System/ButtonFace"},
    {"StatusText", "System/ButtonText", "System/ButtonText"},
    {"ScreenEditor", "#E8E8E8", "System/AppWorkspace"},
    {"ScreenLibraryBackground", "#E8E8E8", "System/AppWorkspace"},
    {"ScreenLibraryTile", "System/Window", "System/Window"},
    {"ScreenLibraryThumbnail", "#E3E3E3", "System/ButtonFace"},
    {"ScreenLibraryThumbnailText", "System/ButtonText", "System/ButtonText"},
    {"ScreenLibraryTileText", "System/WindowText", "System/WindowText"},
    {"ScreenLibraryTileHeading", "#003399", "#FFCC66"},
    {"ScreenLibraryTileHighlight", "#A8C9E0", "#004C7F"},
    {"FrameCaptionText", "System/HighlightText", "System/CaptionText"},
    {"FrameCaptionTextInactive", "System/ButtonText", "System/InactiveCaptionText"},
    {"ToggleHover", "System/ButtonHighlight", "System/ButtonShadow"},
    {"TogglePressed", "System/Highlight", "System/Highlight"},
    {"FrameBorder", "System/ButtonShadow", "System/ButtonShadow"},
    {"FrameBorderInactive", "System/ButtonShadow", "System/ButtonShadow"},
    {"FrameMdiBackground", "System/ButtonFace", "System/ButtonFace"},
    {"FrameMdiBorderOuter", "System/ButtonShadow", "System/ButtonShadow"},
    {"FrameMdiBorderInner", "System/ButtonShadow", "System/ButtonShadow"},
    {"FrameMdiWorkspace", "System/AppWorkspace", "System/AppWorkspace"},
    {"FrameMdiTabsBackground", "System/ButtonFace", "System/ButtonFace"},
    {"FrameMdiTabsOutline", "System/ButtonFace", "System/ButtonFace"},
    {"DockSash", "System/ButtonFace", "System/ButtonShadow"},
    {"FrameMdiTabsText", "System/ButtonText", "System/ButtonText"},
    {"FrameMdiTabsTopLine", "System/ButtonFace", "System/ButtonFace"},
    {"FrameMdiTabsTextInactive", "System/ButtonText", "System/ButtonText"},
    {"FrameMdiTabsInactive1", "System/ButtonFace", "System/ButtonFace"},
    {"FrameMdiTabsInactive2", "System/ButtonFace", "System/ButtonFace"},
    {"FrameMdiTabsActive", "System/ButtonHighlight", "System/ButtonShadow"},
    {"FrameMdiTabsActiveLine1", "System/ButtonHighlight", "System/ButtonShadow"},
    {"FrameMdiTabsActiveLine2", "System/ButtonHighlight", "System/ButtonShadow"},
};

constexpr std::pair<wxSystemColour, uint32_t> darkSystemColours[] = {
    {wxSYS_COLOUR_WINDOWTEXT, 0xF1F1F1},
    {wxSYS_COLOUR_BTNTEXT, 0xF1F1F1},
    {wxSYS_COLOUR_INACTIVECAPTIONTEXT, 0xF1F1F1},
    {wxSYS_COLOUR_MENUTEXT, 0xF1F1F1},
    {wxSYS_COLOUR_CAPTIONTEXT, 0xFFFFFF},
    {wxSYS_COLOUR_APPWORKSPACE, 0x1E1E1E},
    {wxSYS_COLOUR_WINDOW, 0x252526},
    {wxSYS_COLOUR_MENU, 0x252526},
    {wxSYS_COLOUR_BTNFACE, 0x2D2D30},
    {wxSYS_COLOUR_BTNSHADOW, 0x3F3F46},
    {wxSYS_COLOUR_BTNHIGHLIGHT, 0x696972},
};

struct Stop {
    const char* colour;
    double position;
};
/// A gradient, whose first stop is at 0, and whose last one is at 1.
struct Preset {
    const char* name;
    std::vector<Stop> stops;
    double bias = 0.5;
};

const std::vector<Preset>& presets() {
    static const std::vector<Preset> all = {
        {"Black", {{"Black", 0}, {"Black", 1}}},
        {"QuorCharcoalDark", {{"QuorCharcoalDark", 0}, {"QuorCharcoalDark", 1}}},
        {"YellowToRed", {{"Yellow", 0}, {"Red", 1}}, 0.2},
        {"RedYellowGreen", {{"Red", 0}, {"Yellow", 0.5}, {"#00FF00", 1}}},
        {"GreenOrangeRed", {{"Green", 0}, {"Orange", 0.5}, {"Red", 1}}},
        {"BlackWhite", {{"Black", 0}, {"White", 1}}},
        {"FadedBlue", {{"DarkBlue", 0}, {"LightBlue", 1}}},
        {"WhiteToRed", {{"White", 0}, {"Red", 1}}},
        {"HueShift", {{"Blue", 0}, {"Cyan", 0.25}, {"Lime", 0.5}, {"Yellow", 0.75}, {"Red", 1}}},
        {"LightHueShift",
         {{"DodgerBlue", 0}, {"LightSkyBlue", 0.25}, {"LightGreen", 0.5}, {"Khaki", 0.75}, {"Tomato", 1}}},
        {"BlueWhiteRed", {{"Blue", 0}, {"White", 0.5}, {"Red", 1}}},
        {"Temperature", {{"Blue", 0}, {"Cyan", 0.25}, {"Red", 0.5}, {"Orange", 0.75}, {"Yellow", 1}}},
        {"TemperatureDark", {{"Black", 0}, {"Cyan", 0.25}, {"Red", 0.5}, {"Orange", 0.75}, {"Yellow", 1}}},
        {"TemperatureLight", {{"Cyan", 0}, {"Red", 1.0 / 3}, {"Orange", 2.0 / 3}, {"Yellow", 1}}},
        {"BlueGreenOrange", {{"Blue", 0}, {"Green", 0.5}, {"Orange", 1}}},
        {"QuorActiveCaption", {{"White", 0}, {"QuorYellow", 1}}, 0.8},
        {"QuorInactiveCaption", {{"Gainsboro", 0}, {"SlateGray", 1}}, 0.8},
        {"OSActiveCaption", {{"System/ActiveCaption", 0}, {"System/ActiveCaptionGradient", 1}}},
        {"OSInactiveCaption", {{"System/InactiveCaption", 0}, {"System/InactiveCaptionGradient", 1}}},
        {"WindowActiveCaption", {{"System/ActiveCaption", 0}, {"System/Window", 1}}, 0.8},
        {"WindowInactiveCaption", {{"System/InactiveCaption", 0}, {"System/Window", 1}}, 0.8},
    };
    return all;
}

Gradient gradientOf(const Preset& preset) {
    Gradient gradient(SmartColour::fromText(preset.stops.front().colour),
                      SmartColour::fromText(preset.stops.back().colour), preset.bias);
    for (size_t stop = 1; stop + 1 < preset.stops.size(); ++stop)
        gradient.addStop(SmartColour::fromText(preset.stops[stop].colour), preset.stops[stop].position);
    return gradient;
}

void addPresets(GradientGroup& group) {
    for (const Preset& preset : presets()) group.add(preset.name).setFixedValue(gradientOf(preset));
    const ColourGroupSystem& desktop = ColourGroupSystem::instance();
    IColourSource* const face = desktop.at(wxSYS_COLOUR_BTNFACE);
    group.add("Margin").setFixedValue(
        Gradient(tintColour(face, desktop.at(wxSYS_COLOUR_BTNHIGHLIGHT), 0.5), SmartColour(face), 0.6));
    group.add("QuorCharcoalBlend")
        .setFixedValue(gradientOf({"", {{"QuorCharcoal", 0}, {"QuorCharcoalDark", 1}}, 0.6}));
}

/// Adds the colours of captions. GTK itself has the same colour for active and inactive captions.
void addCaptions(GradientGroup& group) {
    group.add("FrameCaption").setSolidColour(SmartColour::fromText("System/Highlight"));
    group.add("FrameCaptionInactive").setSolidColour(SmartColour::fromText("System/ButtonFace"));
}

} // namespace

void registerThemeColours() {
    const bool isDark = isDarkTheme();
    for (const auto& [index, rgb] : darkSystemColours)
        ColourGroupSystem::instance().setOverride(index,
                                                  quor::ColourRgba::fromArgb(isDark ? 0xFF000000 | rgb : 0));
    announceSystemColours();
    ColourGroupPreferences& preferences = ColourGroupPreferences::instance();
    for (const ThemeColour& colour : themeColours) {
        SmartColour initial = SmartColour::fromText(isDark ? colour.dark : colour.light);
        if (auto* const known = static_cast<ColourSourcePreference*>(preferences.find(colour.name)))
            known->setting() = initial;
        else
            preferences.add(std::make_unique<ColourSourcePreference>(&initial, colour.name));
    }
    addPresets(gradientGroup("Predefined"));
    addCaptions(gradientGroup("Preferences"));
}

} // namespace qwx
