/*
 * Keeps a copy of the gradient in a gauge's input and follows the setup's changes. Events of the
 * followed items only mark the copy as stale; the next call of `value` reads the setup again and
 * moves the listeners to the current items. `changed` waits for the end of the update, and is
 * emitted again only if the copy was read since the last change.
 */
#include "graphics/colours/gauge_colour_map.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "framework/base/exception.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/ids.h"
#include "setup/store/setup_item_adaptor.h"

using quor::RCPtr;

GaugeColourMap::GaugeColourMap() : reference(RID_INPUT) {}

GaugeColourMap::~GaugeColourMap() {
    detach();
}

void GaugeColourMap::attach(const RCPtr<SetupItem>& gauge, uint16_t inputReference) {
    detach();
    reference = inputReference;
    if (!gauge || !gauge->isValid()) return;
    follow(gaugeItem, gauge);
    // The first call of `value` does the reading. Until then, events don't lead to `changed`, as
    // the copy is already stale.
    isStale = true;
    Setup& owner = gauge->getSetup();
    setup = owner.weak_from_this();
    root = owner.getRoot();
    owner.addUpdateListener(this);
}

void GaugeColourMap::detach() {
    const std::shared_ptr<Setup> living = std::exchange(setup, {}).lock();
    if (living)
        living->removeUpdateListener(this);
    else if (root && root->isValid())
        root->getSetup().removeUpdateListener(this);
    root = nullptr;
    for (RCPtr<SetupItem>* const item : {&gaugeItem, &stage, &sensor}) follow(*item, nullptr);
    isChangePending = false;
}

const ColourGradient& GaugeColourMap::value() const {
    // After `detach`, the last gradient read is still returned, because only an attached map reads
    // again.
    if (isStale && gaugeItem) const_cast<GaugeColourMap*>(this)->read();
    return cached;
}

void GaugeColourMap::setValue(const ColourGradient& gradient) {
    if (!gaugeItem) throw quor::InternalException("GaugeColourMap::setValue gauge_ is null");
    if (value() == gradient) return;
    const SetupUndoScope scope(*gaugeItem, {});
    InputModifierChain chain(gaugeItem, reference);
    if (gradient.style == ColourGradient::Style::None) {
        chain.remove(chain.gradientStage());
    } else {
        chain.setGradient(gradient);
    }
    // If `read` finds no stage, it calls `setStyle` on this copy instead of replacing it, so the
    // assignment must come first.
    cached = gradient;
    read();
}

ColourGradient::Range GaugeColourMap::rangeOn(ColourGradient::Range gaugeRange) const {
    // This call must come first, since reading the gradient also refreshes `preset`.
    const ColourGradient& gradient = value();
    return gradient.rangeOn(gaugeRange, preset ? &*preset : nullptr);
}

void GaugeColourMap::onNodeEvent(const SetupNodeEvent&) {
    // Of two events in one update, the first finds the copy fresh and sets both flags; the second
    // changes nothing.
    if (!std::exchange(isStale, true)) isChangePending = true;
}

void GaugeColourMap::onEndUpdate(bool hadEvents) {
    if (hadEvents && std::exchange(isChangePending, false)) changed.emit();
}

void GaugeColourMap::read() {
    follow(stage, InputModifierChain(gaugeItem, reference).gradientStage());
    // The sensor is followed too, so that a change of a shared preset makes the copy stale.
    follow(sensor, stage ? stage->getReference(RID_SENSOR) : nullptr);
    if (stage) {
        cached = {};
        cached.readFromItem(stage.get());
    } else {
        cached.setStyle(ColourGradient::Style::None);
    }
    preset.reset();
    if (cached.style == ColourGradient::Style::SharedPreset) preset.emplace().readPresetItem(sensor.get());
    isStale = false;
}

void GaugeColourMap::follow(RCPtr<SetupItem>& followed, const RCPtr<SetupItem>& item) {
    if (followed == item) return;
    // The listener is removed while `followed` still holds the old item.
    if (followed) followed->removeListener(this);
    followed = item;
    if (followed) followed->addListener(this);
}

quor::ColourRgba GaugeColourMap::directColour(double number, ColourGradient::Range gaugeRange,
                                              uint8_t alpha) const {
    if (std::isnan(number)) return {};
    if (value().style != ColourGradient::Style::None && !value().stops.empty())
        return colourAt(number, gaugeRange);
    // The clamp keeps the conversion to int64_t defined for huge numbers. Only the low 24 bits
    // count: 255.9 gives 0x0000FF and -1 gives 0xFFFFFF.
    const auto bits = static_cast<int64_t>(std::clamp(number, -0x1p62, 0x1p62));
    return quor::ColourRgba::fromArgb(uint32_t(alpha) << 24 | (bits & 0xFFFFFF));
}
