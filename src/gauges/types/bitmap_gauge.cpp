/*
 * Shows the graphic that the item's source yields for the preview value, or a placeholder icon if
 * there is none. The source is read from the item at each use, and load connects the gauge to the
 * selector behind it. The size in the setup comes from the graphic for the value 0 and is kept in
 * sizeAtRest, while showPreview may give the gauge another size for the moment. Code that needs
 * the stored size must therefore restore it first, as validate does.
 */
#include "gauges/types/bitmap_gauge.h"

#include <stdexcept>

#include "framework/base/translate.h"
#include "gauges/gauge_properties.h"
#include "graphics/bitmaps/graphic_input_model.h"
#include "graphics/bitmaps/graphic_properties.h"
#include "graphics/bitmaps/graphic_source_input.h"
#include "setup/channels/logic_terms.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/setup.h"

using quor::GuardedPtr;
using quor::translate;

GuardedPtr<GraphicSource> BitmapGauge::graphicSource() const {
    return graphicSourceForGauge(item());
}

void BitmapGauge::setGraphicSource(const GuardedPtr<GraphicSource>& source) {
    // This check comes first, so passing null throws even if the gauge may not be written.
    if (!source) throw std::logic_error("Graphic source may not be null, use GraphicSourceNull");
    if (!mayWrite() || source == graphicSource()) return;
    const GaugeChangeScope change(*this);
    source->assignTo(*item());
    // The source now stands in the item, so the gauge must reload to renew the followers, the mask
    // and the size that depend on it.
    reloadFromItem();
    updateDisplayName();
}

void BitmapGauge::setPreviewValue(double value) {
    // The exchange stores the new value and returns the old one, so an equal value ends here
    // without a redraw. An invalid gauge keeps its old preview value.
    if (!isValid() || std::exchange(preview, value) == value) return;
    showPreview();
    invalidate();
}

void BitmapGauge::showPreview() {
    picture.show(graphicSource()->graphicForValue(preview));
    // The graphics of a selector may differ in size, so the gauge takes on that of the current
    // one. Without a picture, it returns to the stored size.
    setSize(picture.isShown() ? picture.image().GetSize() : sizeAtRest);
}

void BitmapGauge::add(const wxRect& rect) {
    writeIdentity();
    setGeometry(rect);
    writeValues(x, y);
}

void BitmapGauge::load() {
    loadCommon();
    picture.loadMask();
    const GuardedPtr<GraphicSourceInput> selector = graphicSource()->asInput();
    // Both followers are set at each load, with null for a source that is not a selector, so that
    // they don't stay with an earlier one.
    selectorChannel.follow(selector ? selector->item() : nullptr);
    selectorEntries.follow(selector ? selector->selectorItem() : nullptr);
    // A reload may find the selector present again, so the old connection is dropped before
    // deciding whether to wait.
    awaitedSelector.disconnect();
    const auto inputs = getSetup().findPart<GraphicInputModel>();
    // Waiting makes sense just if the item names an input channel that can't be found. Once a
    // change of the inputs brings it back, the gauge reloads.
    if (!selector && inputs && findLostChannel(*item(), RID_INPUT))
        awaitedSelector = inputs->changed.connect(this, [this] {
            if (!findLostChannel(*item(), RID_INPUT)) reloadFromItem();
        });
}

GuardedPtr<Graphic> BitmapGauge::graphicAtRest() const {
    const GuardedPtr<Graphic> atRest = graphicSource()->graphicForValue(0);
    // A graphic that exists but isn't usable counts as none, which also makes the gauge resizable.
    return atRest && atRest->isOk() ? atRest : nullptr;
}

void BitmapGauge::recalculate() {
    if (const GuardedPtr<Graphic> atRest = graphicAtRest()) takeSize(atRest->size());
    // This must come before showPreview, or the size of a previewed graphic would be taken for the
    // stored one.
    sizeAtRest = size();
    showPreview();
}

void BitmapGauge::draw(GaugeRenderer& renderer) {
    picture.isShown() ? picture.draw(renderer) : placeholder.draw(renderer);
}

quor::String BitmapGauge::inputText() const {
    return graphicSource()->name();
}

/// True if a selector has no graphics at all. The display then shows nothing.
static bool hasNoGraphics(const GraphicSource& source) {
    // A selector with a count of 0 skips the loop and also has no graphics.
    for (int index = 0; index < source.count(); ++index)
        if (source.graphicAt(index)) return false;
    return true;
}

void BitmapGauge::validate(SetupCheckModel& checks) {
    // `Gauge::validate` moves the gauge into the display. It needs the stored size, not a previewed one.
    setSize(sizeAtRest);
    Gauge::validate(checks);
    showPreview();

    const GuardedPtr<GraphicSource> source = graphicSource();
    if (source == nullGraphicSource()) {
        // If the source is null because its selector was lost, the message names that channel
        // instead of a missing graphic.
        const std::optional<LostChannel> selector = findLostChannel(*item(), RID_INPUT);
        return reportError(checks, selector ? lostChannelText(selector) : translate("Graphic missing"));
    }
    if (source->isInput() && hasNoGraphics(*source))
        return reportError(checks, translate("Graphic missing: \"%0\" has no graphics").arg(source->name()));
    const GuardedPtr<Graphic> first = source->graphicAt(0);
    const wxSize screen(displayType().width, displayType().height);
    // A graphic exactly as large as the screen passes: on 320x240, one of 320x240 is accepted and
    // one of 321x240 is reported.
    if (!first || (first->width() <= screen.x && first->height() <= screen.y)) return;
    reportError(
        checks,
        translate("Graphic will not display because its size (%0x%1) is larger than the screen (%2x%3).")
            .arg(first->width())
            .arg(first->height())
            .arg(screen.x)
            .arg(screen.y));
}

void BitmapGauge::defineProperties(GaugeProperties& rows) {
    rows.addNames();
    quor::RealPropertyPolicy stepped;
    stepped.buddyTraits = [] { return qwx::BuddyTraits{.step = 0.01}; };
    rows.add("gauge/inputPreviewValue", [this] { return preview; }, &BitmapGauge::setPreviewValue, stepped);
    rows.add("gauge/graphicInput", &BitmapGauge::graphicSource, &BitmapGauge::setGraphicSource,
             GraphicSourcePropertyPolicy(getSetup()));
    if (displayType().transparentMask.canBeAvailable()) picture.defineMaskProperties(rows);
    rows.addPosition();
    rows.addVisibility();
}
