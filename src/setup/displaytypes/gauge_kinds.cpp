/*
 * Translates a type of gauge into its name in files and the name of its icon. Both functions
 * search the same constant table, and a type that isn't listed gives an empty string rather than
 * null.
 */
#include "setup/displaytypes/gauge_kinds.h"

#include <algorithm>
#include <iterator>

#include "setup/store/ids.h"

namespace {

// The default values stand for an unknown type, so they have to stay empty strings: callers get
// these pointers as they are.
struct GaugeKind {
    uint16_t type = 0;
    const char* name = "";
    const char* icon = "";
};

// Types may share an icon, as the four bars do, but each type has one entry. An empty icon means
// that the type has a name only.
constexpr GaugeKind kinds[] = {
    {GAUGE_VT_BAR, "VT_BAR", "gauge-bar"},
    {GAUGE_HT_BAR, "HT_BAR", "gauge-bar"},
    {GAUGE_VS_BAR, "VS_BAR", "gauge-bar"},
    {GAUGE_HS_BAR, "HS_BAR", "gauge-bar"},
    {GAUGE_BAR_TACHO, "BAR_TACHO", "gauge-tacho"},
    {GAUGE_VALUE, "VALUE", "gauge-value"},
    {GAUGE_TEXT, "TEXT", "gauge-label"},
    {GAUGE_LIMITER, "LIMITER", "gauge-limit"},
    {GAUGE_BITMAP, "BITMAP", "gauge-image"},
    {GAUGE_HIDDEN, "HIDDEN", "gauge-hidden"},
    {GAUGE_ROUND_TACHO, "ROUND_TACHO", "gauge-tacho"},
    {GAUGE_WARNING, "WARNING", "gauge-warning"},
    {GAUGE_TEXT_INPUT, "TEXT_INPUT", "gauge-text-input"},
    {GAUGE_SHAPE, "SHAPE", "gauge-shape"},
    {GAUGE_XHAIR, "XHAIR", "gauge-xhair"},
    {GAUGE_TEXT_HISTORY, "TEXT_HISTORY", "gauge-text-history"},
    {GAUGE_GRAPH, "GRAPH", "gauge-graph"},
    {GAUGE_TXT_MSG, "TXT_MSG", "gauge-text-message"},
    {GAUGE_RTACHO_BMP, "RTACHO_BMP", "gauge-needle"},
    {GAUGE_MENU, "MENU", "gauge-menu"},
    {GAUGE_CAMERA, "CAMERA", "gauge-camera"},
    {GAUGE_GIF, "GIF", "gauge-animation"},
    {GAUGE_GROUP, "GROUP", "gauge-group"},
    {GAUGE_BIT, "BIT", "gauge-bit"},
    {GAUGE_FILE_EXPLORER, "FILE_EXPLORER", "gauge-file-explorer"},
    {GAUGE_ARC, "ARC", "gauge-arc"},
    {GAUGE_SESSION, "SESSION", ""},
    {GAUGE_SINGLE_LED, "SINGLE_LED", ""},
    {GAUGE_ONSCREEN_LED, "ONSCREEN_LED", "gauge-limit"},
};

// Returns a copy, but its pointers lead to string literals. They stay valid after the copy is
// gone, which both callers rely on.
GaugeKind findKind(uint16_t gaugeType) {
    const auto found = std::ranges::find(kinds, gaugeType, &GaugeKind::type);
    return found == std::end(kinds) ? GaugeKind() : *found;
}

} // namespace

const char* gaugeTypeName(uint16_t gaugeType) {
    return findKind(gaugeType).name;
}

const char* gaugeIconName(uint16_t gaugeType) {
    return findKind(gaugeType).icon;
}
