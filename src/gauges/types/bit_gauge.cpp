/*
 * Shows the bits of a number as a row or column of boxes or circles, each in the on colour if the
 * number shares a bit with its mask. The masks are stored in the item's elements, and `masks` is
 * the copy that `loadMasks` makes for drawing. A change of the bit count therefore goes to the
 * item first and is then read back. While circles are on, the setters keep width and height equal,
 * so edits of the box size have to go through them.
 */
#include "gauges/types/bit_gauge.h"

#include "framework/base/translate.h"
#include "gauges/gauge_page.h"
#include "gauges/gauge_properties.h"
#include "gauges/gauge_renderer.h"
#include "gauges/types/bit_gauge_item_model.h"

using quor::translate;

template <>
const quor::EnumTraits<BitGaugeDirection>& quor::EnumTraits<BitGaugeDirection>::instance() {
    using enum BitGaugeDirection;
    static const EnumTraits traits(
        Left, {{Left, "Pos 0 Left"}, {Right, "Pos 0 Right"}, {Top, "Pos 0 Top"}, {Bottom, "Pos 0 Bottom"}});
    return traits;
}

// ---- Edits

void BitGauge::setBitCount(uint16_t count) {
    if (!mayWrite() || count == bitCount()) return;
    const SetupUndoScope step(getSetup(), translate("Set Bit Count"));
    storeElements(count);
    // `storeElements` changes only the item, so the masks have to be read again.
    reloadFromItem();
}

// Elements that have a mask keep it, and new ones get the default for their position. Once the old
// count is deleted, `loadMasks` takes the number from the group.
void BitGauge::storeElements(uint16_t count) {
    item()->deleteValue(VID_COUNT);
    item()->getGroup(TID_GROUP)->resize(count);
    for (uint16_t position = 0; position < count; ++position) {
        if (const quor::RCPtr<SetupItem> element = subItem(position); !element->hasValue(VID_LONG_BITMASK))
            element->insertValueT<uint32_t>(VID_LONG_BITMASK, BitGaugeItemModel::defaultMask(position));
    }
}

void BitGauge::setBoxWidth(uint16_t pixels) {
    if (!mayWrite()) return;
    // The scope joins both writes into a single undo step.
    const SetupUndoScope step(getSetup(), translate("Set Box Width on Bit Gauge"));
    setValue(boxWidth, pixels);
    if (hasCircles.value()) setValue(boxHeight, pixels);
}

void BitGauge::setBoxHeight(uint16_t pixels) {
    if (!mayWrite()) return;
    const SetupUndoScope step(getSetup(), translate("Set Box Height on Bit Gauge"));
    setValue(boxHeight, pixels);
    if (hasCircles.value()) setValue(boxWidth, pixels);
}

void BitGauge::setCircleStyle(bool isOn) {
    if (!mayWrite()) return;
    const SetupUndoScope step(getSetup(), translate("Set Circle Style on Bit Gauge"));
    setValue(hasCircles, isOn);
    // The height takes over the width: a box of 20 by 10 becomes a circle of 20.
    if (isOn) setBoxHeight(boxWidth.value());
}

void BitGauge::setPreviewValue(uint32_t value) {
    if (std::exchange(preview, value) != value) invalidate();
}

// ---- The item

void BitGauge::takePageDefaults() {
    offColour.resetTo(pageDefaults().background);
    onColour.resetTo(pageDefaults().fill);
}

void BitGauge::add(const wxRect& rect) {
    takePageDefaults();
    writeIdentity();
    setPosition(rect.GetPosition());
    writeValues(x, y, spacing, offColour, onColour, boxWidth, boxHeight, direction, cornerRadius, hasCircles);
    // The elements must exist before `loadMasks` counts them.
    storeElements(8);
    loadMasks();
}

void BitGauge::load() {
    takePageDefaults();
    loadCommon();
    loadMasks();
    loadValues(offColour, onColour, spacing, boxWidth, boxHeight, direction, cornerRadius, hasCircles);
}

void BitGauge::loadMasks() {
    // Old setups have a count instead of the elements. It is limited, since the display numbers the elements
    // with a byte.
    constexpr uint16_t mostElements = 256;
    const std::optional<uint16_t> oldCount = item()->getValueTP<uint16_t>(VID_COUNT);
    masks.resize(oldCount ? std::min(*oldCount, mostElements) : item()->itemCount(TID_GROUP));
    // An old count marks the item for an upgrade, which replaces the count with elements.
    bool isComplete = !oldCount;
    for (uint32_t position = 0; position < masks.size(); ++position) {
        const quor::RCPtr<SetupItem> element = subItem(position);
        // With an old count, an element may not exist yet, and the default mask is used instead.
        masks[position] =
            element ? BitGaugeItemModel::maskOf(*element) : BitGaugeItemModel::defaultMask(position);
        // An old count has already made `isComplete` false, so an element missing for that reason
        // isn't dereferenced here.
        isComplete = isComplete && element->hasValue(VID_LONG_BITMASK);
    }
    // If the item may not be upgraded, the gauge still draws from the masks in memory.
    if (isComplete || !mayUpgrade()) return;
    const SetupUndoScope step(getSetup(), translate("Update bit gauge"));
    storeElements(bitCount());
}

// ---- Size and drawing

/// Returns the length of all elements in a row or column. Without elements, returns the length of one, so
/// that the user can still select the gauge.
int BitGauge::lengthOfElements(int side, int gap) const {
    // A gap follows each element but the last: 8 elements of 10 pixels with a gap of 2 take 12 * 8
    // - 2 = 94. The product has 64 bits, since large sizes could overflow an int before the limit
    // applies.
    const int64_t length = int64_t(side + gap) * std::max<int>(1, bitCount()) - gap;
    return static_cast<int>(std::min<int64_t>(length, INT16_MAX));
}

wxSize BitGauge::defaultSize() const {
    return {lengthOfElements(boxWidth.defaultValue(), spacing.defaultValue()), boxHeight.defaultValue()};
}

void BitGauge::recalculate() {
    // The comparison relies on Left and Right coming before Top and Bottom in the enum.
    const bool isRow = direction.value() <= BitGaugeDirection::Right;
    width.assign(
        quor::NearestInteger{isRow ? lengthOfElements(boxWidth.value(), spacing.value()) : boxWidth.value()});
    height.assign(quor::NearestInteger{isRow ? boxHeight.value()
                                             : lengthOfElements(boxHeight.value(), spacing.value())});
    if (mayWrite()) applyPositionLimits();
}

void BitGauge::draw(GaugeRenderer& renderer) {
    using enum BitGaugeDirection;
    // A stored direction beyond the four known ones draws nothing.
    if (direction.value() > Bottom) return;
    const bool isRow = direction.value() <= Right;
    const bool runsBackwards = direction.value() == Right || direction.value() == Bottom;
    // Circles take the width for both sides, whatever height is stored.
    const wxSize element(boxWidth.value(), hasCircles.value() ? boxWidth.value() : boxHeight.value());
    const int64_t step = (isRow ? element.x : element.y) + spacing.value();
    for (size_t position = 0; position < masks.size(); ++position) {
        // Running backwards puts position 0 last: with 8 elements and a step of 12, it stands at
        // 84, and position 7 at 0.
        const int offset =
            quor::NearestInteger{step * int64_t(runsBackwards ? masks.size() - 1 - position : position)};
        const wxRect box(isRow ? wxPoint(offset, 0) : wxPoint(0, offset), element);
        // One shared bit is enough, so a mask with several bits lights up for any of them.
        const quor::ColourRgba colour = masks[position] & preview ? onColour.value() : offColour.value();
        renderer.setPen(colour, 0);
        renderer.setBrush(colour);
        if (hasCircles.value())
            renderer.drawEllipse(box);
        else if (cornerRadius.value() != 0)
            renderer.drawRoundedRectangle(box, cornerRadius.value());
        else
            renderer.drawRectangle(box);
    }
}

void BitGauge::validate(SetupCheckModel& checks) {
    Gauge::validate(checks);
    validateInput(checks);
}

void BitGauge::defineProperties(GaugeProperties& rows) {
    constexpr GaugeCategory appearance = GaugeCategory::Appearance;
    const quor::UnsignedIntPolicy number;
    rows.addNames();
    rows.addInput("gauge/input", inputRef);
    rows.addInputFilter();
    rows.add("gauge/inputPreviewValue", [this] { return preview; }, &BitGauge::setPreviewValue, number);
    rows.addPosition();
    rows.addVisibility();
    rows.add("gauge/onColour", onColour);
    rows.add("gauge/offColour", offColour);
    // The user can choose up to 32 bits, although `loadMasks` accepts up to 256 from an old count.
    rows.add("gauge/bitCount", &BitGauge::bitCount, &BitGauge::setBitCount, quor::BoundedIntPolicy(1, 32));
    rows.add({"gauge/bit/spacing", appearance}, spacing, number);
    // Width and height use the setters, because those of a circle have to change together.
    rows.add(
        {"gauge/bit/boxWidth", appearance}, [this] { return boxWidth.value(); }, &BitGauge::setBoxWidth,
        number);
    rows.add(
        {"gauge/bit/boxHeight", appearance}, [this] { return boxHeight.value(); }, &BitGauge::setBoxHeight,
        number);
    // Circles are drawn without the corner radius, so it can't be edited while they are on.
    rows.add("gauge/cornerRadius", cornerRadius).setEnabledWhen(rows.when([this] {
        return !hasCircles.value();
    }));
    rows.addAntiAliasing();
    rows.add(
        {"gauge/bit/styleCircles", appearance}, [this] { return hasCircles.value(); },
        &BitGauge::setCircleStyle, quor::BoolPropertyPolicy());
    rows.add({"gauge/bit/direction", appearance}, direction, quor::EnumPolicy<BitGaugeDirection>());
    // The table edits the elements itself. Without a setter, the property would be shown as read-only.
    rows.add(
        {"gauge/bit/items", GaugeCategory::Items}, [this] { return item(); },
        [](const BitGaugeItemsPolicy::Value&) {}, BitGaugeItemsPolicy());
}
