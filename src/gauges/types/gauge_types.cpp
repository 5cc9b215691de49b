/*
 * Holds the table that ties each gauge code to its name key, its icon and the function that makes
 * the gauge. Lookups by code or by name search this table from the start, and the results point
 * into static storage, so callers may keep them. A code without a row gives a placeholder type
 * that can't make a gauge.
 */
#include "gauges/types/gauge_types.h"

#include <algorithm>

#include "framework/base/characters.h"
#include "gauges/gauge_group.h"
#include "gauges/types/animation_gauge.h"
#include "gauges/types/bar_tacho_gauge.h"
#include "gauges/types/bit_gauge.h"
#include "gauges/types/bitmap_gauge.h"
#include "gauges/types/camera_gauge.h"
#include "gauges/types/cross_hair_gauge.h"
#include "gauges/types/file_explorer_gauge.h"
#include "gauges/types/graph_gauge.h"
#include "gauges/types/limiter_gauge.h"
#include "gauges/types/linear_bar_gauge.h"
#include "gauges/types/menu_gauge.h"
#include "gauges/types/needle_gauge.h"
#include "gauges/types/round_tacho_gauge.h"
#include "gauges/types/shape_gauge.h"
#include "gauges/types/text_gauge.h"
#include "gauges/types/text_history_gauge.h"
#include "gauges/types/text_input_gauge.h"
#include "gauges/types/text_msg_gauge.h"
#include "gauges/types/value_gauge.h"
#include "gauges/types/warning_gauge.h"
#include "setup/displaytypes/gauge_kinds.h"

namespace {

// Gives all gauge classes a factory with one signature, so that the table can store a plain
// function pointer. The code is passed on because a class can serve several codes: LinearBarGauge
// has four rows, and LimiterGauge and NeedleGauge have two each.
template <class Type>
std::shared_ptr<Gauge> makeGauge(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t code) {
    return std::make_shared<Type>(model, std::move(item), code);
}

// A new kind of gauge needs a row here, or gaugeType() treats its code as unknown. Codes must be
// unique, since a search stops at the first match.
constexpr GaugeType gaugeTypeRows[] = {
    {GAUGE_VT_BAR, "gaugeClass/VTBar", "gauge-bar-vt", makeGauge<LinearBarGauge>},

    {GAUGE_HT_BAR, "gaugeClass/HTBar", "gauge-bar-ht", makeGauge<LinearBarGauge>},

    {GAUGE_VS_BAR, "gaugeClass/VSBar", "gauge-bar-vs", makeGauge<LinearBarGauge>},

    {GAUGE_HS_BAR, "gaugeClass/HSBar", "gauge-bar-hs", makeGauge<LinearBarGauge>},

    {GAUGE_BAR_TACHO, "gaugeClass/BarTacho", "gauge-bar-tacho", makeGauge<BarTachoGauge>},

    {GAUGE_VALUE, "gaugeClass/Value", "gauge-value", makeGauge<ValueGauge>},

    {GAUGE_TEXT, "gaugeClass/Text", "gauge-text", makeGauge<TextGauge>},

    {GAUGE_LIMITER, "gaugeClass/Limiter", "gauge-limiter", makeGauge<LimiterGauge>},

    {GAUGE_BITMAP, "gaugeClass/Image", "gauge-image", makeGauge<BitmapGauge>},

    {GAUGE_ROUND_TACHO, "gaugeClass/RoundTacho", "gauge-round-tacho", makeGauge<RoundTachoGauge>},

    {GAUGE_WARNING, "gaugeClass/Warning", "gauge-warning", makeGauge<WarningGauge>},

    {GAUGE_TEXT_INPUT, "gaugeClass/ValueText", "gauge-text-input", makeGauge<TextInputGauge>},

    {GAUGE_SHAPE, "gaugeClass/Shape", "gauge-shape", makeGauge<ShapeGauge>},

    {GAUGE_XHAIR, "gaugeClass/CrossHair", "gauge-cross-hair", makeGauge<CrossHairGauge>},

    {GAUGE_TEXT_HISTORY, "gaugeClass/TextHistory", "gauge-text-history", makeGauge<TextHistoryGauge>},

    {GAUGE_GRAPH, "gaugeClass/Graph", "gauge-graph", makeGauge<GraphGauge>},

    {GAUGE_TXT_MSG, "gaugeClass/TextMessage", "gauge-text-msg", makeGauge<TextMsgGauge>},

    {GAUGE_RTACHO_BMP, "gaugeClass/Needle", "gauge-needle", makeGauge<NeedleGauge>},

    {GAUGE_MENU, "gaugeClass/Menu", "gauge-menu", makeGauge<MenuGauge>},

    {GAUGE_CAMERA, "gaugeClass/Camera", "gauge-camera", makeGauge<CameraGauge>},

    {GAUGE_GIF, "gaugeClass/Animation", "gauge-animation", makeGauge<AnimationGauge>},

    {GAUGE_GROUP, "gaugeClass/Group", "gauge-group", makeGauge<GaugeGroup>},

    {GAUGE_BIT, "gaugeClass/Bit", "gauge-bit", makeGauge<BitGauge>},

    {GAUGE_FILE_EXPLORER, "gaugeClass/FileExplorerGauge", "gauge-file-explorer",
     makeGauge<FileExplorerGauge>},

    {GAUGE_ARC, "gaugeClass/Arc", "gauge-arc", makeGauge<NeedleGauge>},

    {GAUGE_ONSCREEN_LED, "gaugeClass/OnScreenLED", "gauge-onscreen-led", makeGauge<LimiterGauge>},
};

// The last field is left out, so `make` is null. Callers such as the palette test it to recognise
// an unknown code.
constexpr GaugeType unknownGaugeType = {0, "gaugeClass/Unknown", "gauge-unknown"};

} // namespace

std::span<const GaugeType> gaugeTypes() {
    return gaugeTypeRows;
}

// Never fails: an unknown code gives the placeholder, whose own code is 0 and not the code that
// was asked for.
const GaugeType& gaugeType(uint16_t code) {
    const GaugeType* const found = std::ranges::find(gaugeTypeRows, code, &GaugeType::code);
    return found == std::end(gaugeTypeRows) ? unknownGaugeType : *found;
}

uint16_t gaugeTypeFromName(std::string_view name) {
    const auto isNameOf = [name](uint16_t code) {
        // Only the given name is converted to upper case, so the names from gaugeTypeName() must
        // already be in upper case to match. Names of different lengths are never equal.
        return std::ranges::equal(name, std::string_view(gaugeTypeName(code)), {}, quor::upperAscii<char>);
    };
    // The hidden gauge has no row in the table, so the search below couldn't find it.
    if (isNameOf(GAUGE_HIDDEN)) return GAUGE_HIDDEN;
    const GaugeType* const found = std::ranges::find_if(gaugeTypeRows, isNameOf, &GaugeType::code);
    return found == std::end(gaugeTypeRows) ? 0 : found->code;
}
