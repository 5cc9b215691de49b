#include "gauges/types/background_graphic.h"

#include <algorithm>
#include <unordered_map>

#include "framework/base/translate.h"
#include "gauges/gauge_properties.h"
#include "gauges/gauge_renderer.h"
#include "graphics/bitmaps/graphic_properties.h"
#include "graphics/bitmaps/image_files.h"
#include "setup/displaytypes/display_type_info.h"
#include "widgets/graphics/colour_groups.h"

using quor::GuardedPtr;

namespace {

/// How many fully transparent pixels have which colour. The colour of the mask is there whenever any pixel
/// has it.
std::unordered_map<uint32_t, int> countTransparentPixels(const wxImage& image, uint32_t mask) {
    std::unordered_map<uint32_t, int> counts;
    const unsigned char* pixel = image.GetData();
    for (const unsigned char alpha :
         std::span(image.GetAlpha(), size_t(image.GetWidth()) * image.GetHeight())) {
        const uint32_t colour = quor::ColourRgba{pixel[0], pixel[1], pixel[2]}.abgr();
        if (alpha == 0 || colour == mask) counts[colour] += alpha == 0;
        pixel += 3;
    }
    return counts;
}

/// As the field of a colour shows it.
quor::String nameOfColour(quor::ColourRgba colour) {
    const qwx::ColourGroup& names = qwx::ColourGroupStatic::instance();
    const std::optional<int> index = names.indexOfColour(colour);
    return index ? names.at(*index)->name() : quor::colourToString(colour);
}

} // namespace

void BackgroundGraphic::load() {
    loadMask();
    show(graphicOfItem(owner.item()->getReference(RID_GRAPHIC)));
}

void BackgroundGraphic::loadMask() {
    owner.loadValues(maskColour, isMasked);
}

void BackgroundGraphic::defineProperties(GaugeProperties& rows) {
    rows.add(
        "gauge/backgroundImage", [this] { return shown; },
        [this](const GuardedPtr<Graphic>& chosen) { setGraphic(chosen); },
        GraphicPropertyPolicy(owner.getSetup()));
    defineMaskProperties(rows);
}

void BackgroundGraphic::defineMaskProperties(GaugeProperties& rows) {
    rows.add("gauge/transparentColour", maskColour);
    rows.add("gauge/transparent", isMasked);
}

void BackgroundGraphic::show(const GuardedPtr<Graphic>& wanted) {
    if (wanted.get() == shown.get()) return;
    if (shown) shown->changed.disconnect(this);
    shown = wanted;
    if (shown) shown->changed.connect(this, [this] { owner.reloadFromItem(); });
}

void BackgroundGraphic::setGraphic(const GuardedPtr<Graphic>& wanted) {
    if (!owner.mayWrite() || wanted.get() == shown.get()) return;
    const GaugeChangeScope change(owner);
    if (wanted)
        wanted->referFrom(*owner.item(), RID_GRAPHIC);
    else
        owner.item()->removeReference(RID_GRAPHIC);
    owner.reloadFromItem();
}

const wxImage& BackgroundGraphic::image() const {
    const wxImage source = shown ? shown->displayImage() : wxImage();
    const auto key = isMasked.value() ? std::optional(maskColour.value()) : std::nullopt;
    if (source.IsSameAs(builtFrom) && key == builtWithout) return built;
    built = key ? colourKeyBitmap(source, *key) : source;
    builtFrom = source;
    builtWithout = key;
    return built;
}

quor::String BackgroundGraphic::lostTransparency(const GuardedPtr<Graphic>& graphic) const {
    const DisplayTypeInfo& display = owner.displayType();
    if (display.alphaTransparency.canBeAvailable() || !graphic || !hasTranslucentPixels(graphic->image()))
        return {};
    const uint32_t mask = maskColour.value().abgr() | 0xFF000000; // which has no alpha
    const auto colours = countTransparentPixels(graphic->image(), mask);
    if (isMasked.value() && colours.contains(mask)) return {};
    const quor::String text =
        quor::translate("This display shows no transparency: \"%0\" is shown as a full rectangle.")
            .arg(graphic->name());
    if (!display.transparentMask.canBeAvailable()) return text;
    const auto most = std::ranges::max_element(colours, {}, [](const auto& each) { return each.second; });
    if (most == colours.end() || most->second == 0)
        return text + quor::translate(" A Transparent Mask leaves out one of its colours.");
    return text + quor::translate(" A Transparent Mask in %0 leaves out its transparent points.")
                      .arg(nameOfColour(quor::ColourRgba::fromAbgr(most->first)));
}

void BackgroundGraphic::draw(GaugeRenderer& renderer) const {
    renderer.drawBitmap(image(), {0, 0});
}

wxImage colourKeyBitmap(const wxImage& source, quor::ColourRgba key) {
    wxImage keyed = copyPixels(source);
    if (!keyed.IsOk()) return keyed;
    if (!keyed.HasAlpha()) keyed.InitAlpha();
    const unsigned char* colour = keyed.GetData();
    for (unsigned char& alpha : std::span(keyed.GetAlpha(), size_t(keyed.GetWidth()) * keyed.GetHeight())) {
        if (colour[0] == key.red && colour[1] == key.green && colour[2] == key.blue) alpha = 0;
        colour += 3;
    }
    return keyed;
}
