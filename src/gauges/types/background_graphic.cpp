/*
 * Connects a gauge with a graphic of the setup and makes the picture to draw from it. `setGraphic`
 * changes the reference in the item, and the reload that follows passes the graphic to `show`.
 * While a graphic is shown, its change signal reloads the gauge. `image` keeps its last result
 * until the source or the mask differs.
 */
#include "gauges/types/background_graphic.h"

#include "gauges/gauge_properties.h"
#include "gauges/gauge_renderer.h"
#include "graphics/bitmaps/graphic_properties.h"
#include "graphics/bitmaps/image_files.h"

using quor::GuardedPtr;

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
    // A change of the shown graphic leads back here through the reload. Returning early keeps its
    // connection in place while the signal is still running.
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
    // Without masking there is no key, so a change of the colour alone then builds nothing.
    const auto key = isMasked.value() ? std::optional(maskColour.value()) : std::nullopt;
    // `IsSameAs` compares the shared data, not the pixels, which is cheap. `builtFrom` keeps that
    // data alive, so its address can't be reused for another picture.
    if (source.IsSameAs(builtFrom) && key == builtWithout) return built;
    built = key ? colourKeyBitmap(source, *key) : source;
    builtFrom = source;
    builtWithout = key;
    return built;
}

void BackgroundGraphic::draw(GaugeRenderer& renderer) const {
    renderer.drawBitmap(image(), {0, 0});
}

wxImage colourKeyBitmap(const wxImage& source, quor::ColourRgba key) {
    wxImage keyed = copyPixels(source);
    if (!keyed.IsOk()) return keyed;
    // `wxImage` needs an alpha channel before single pixels can be made transparent. A channel
    // that exists already is kept, and pixels of other colours retain their alpha.
    if (!keyed.HasAlpha()) keyed.InitAlpha();
    const unsigned char* colour = keyed.GetData();
    for (unsigned char& alpha : std::span(keyed.GetAlpha(), size_t(keyed.GetWidth()) * keyed.GetHeight())) {
        if (colour[0] == key.red && colour[1] == key.green && colour[2] == key.blue) alpha = 0;
        // The colours take three bytes per pixel and the alpha one, so both must advance together.
        colour += 3;
    }
    return keyed;
}
