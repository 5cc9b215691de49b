#include "graphics/bitmaps/graphic_source_input.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "framework/base/translate.h"
#include "graphics/bitmaps/graphic.h"
#include "setup/channels/channel_sensors.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/sensors/sensor_lists.h"

using quor::GuardedPtr;
using quor::RCPtr;

namespace {

quor::String selectorEditName() {
    return quor::translate("Modify Graphic Selector");
}

/// Moves the settings of the self test. The first entry holds them for the whole selector.
void moveSelfTest(SetupItem& from, SetupItem& to) {
    for (const uint16_t vid : {VID_SELF_TEST_ICON_INDEX, VID_SELF_TEST_DELAY}) {
        const Velmora5::StoredBytes bytes = from.getBytes(vid);
        to.setBytes(vid, {bytes.data(), bytes.size()});
        from.deleteValue(vid);
    }
}

} // namespace

uint16_t GraphicSourceInput::graphicReferenceNumber(int index) {
    return bitmapStateGraphicRid(std::max(index, 0));
}

uint16_t GraphicSourceInput::altGraphicReferenceNumber(int index) {
    return static_cast<uint16_t>(index <= 0 ? RID_ALT_GRAPHIC : RID_ENTRY_ALT_GRAPHIC + index - 1);
}

// ---- Reading

quor::String GraphicSourceInput::name() const {
    return channelItem->getString(VID_NAME);
}

RCPtr<SetupItem> GraphicSourceInput::selectorItem() const {
    // A gauge may still refer to a channel that has been turned into another kind of channel.
    const RCPtr<SetupItem> sensor = channelItem->getReference(RID_SENSOR);
    return sensor && sensor->getTid() == TID_BITMAP_SEL ? sensor : nullptr;
}

RCPtr<SetupItem> GraphicSourceInput::entryItem(int index) const {
    const RCPtr<SetupItem> selector = selectorItem();
    return selector && index >= 0 ? selector->itemAt(TID_GROUP, index) : nullptr;
}

int GraphicSourceInput::count() const {
    const RCPtr<SetupItem> selector = selectorItem();
    return selector ? static_cast<int>(selector->itemCount(TID_GROUP)) : 0;
}

GuardedPtr<Graphic> GraphicSourceInput::graphicAt(int index) const {
    return graphicOfItem(channelItem->getReference(graphicReferenceNumber(index)));
}

GuardedPtr<Graphic> GraphicSourceInput::altGraphicAt(int index) const {
    return graphicOfItem(channelItem->getReference(altGraphicReferenceNumber(index)));
}

double GraphicSourceInput::valueAt(int index) const {
    const RCPtr<SetupItem> entry = entryItem(index);
    return entry ? entry->getValueOr<double>(VID_DOUBLE, 0) : 0;
}

GuardedPtr<Graphic> GraphicSourceInput::graphicForValue(double value) const {
    if (!channelItem->isValid()) return nullptr;
    const uint64_t changeCount = channelItem->getSetup().getChangeCount();
    if (cachedGraphic && value == cachedValue && changeCount == cachedChangeCount) return cachedGraphic;
    cachedGraphic = selectorItem() ? graphicAt(indexOfValue(value)) : nullptr;
    cachedValue = value;
    cachedChangeCount = changeCount;
    return cachedGraphic;
}

int GraphicSourceInput::indexOfValue(double value) const {
    const RCPtr<SetupItem> selector = selectorItem();
    for (uint32_t index = 0; selector && index < selector->itemCount(TID_GROUP); ++index) {
        const std::optional<double> own = selector->itemAt(TID_GROUP, index)->getValueTP<double>(VID_DOUBLE);
        if (own && std::trunc(*own) == std::trunc(value)) return static_cast<int>(index);
    }
    return -1;
}

double GraphicSourceInput::nextFreeValue() const {
    const RCPtr<SetupItem> selector = selectorItem();
    std::set<double> taken;
    for (uint32_t index = 0; selector && index < selector->itemCount(TID_GROUP); ++index) {
        const double value = selector->itemAt(TID_GROUP, index)->getValueOr<double>(VID_DOUBLE, 0);
        if (!std::isnan(value)) taken.insert(std::trunc(value));
    }
    double value = 1;
    while (taken.contains(value)) ++value;
    return value;
}

wxSize GraphicSourceInput::firstGraphicSize() const {
    for (int index = 0, entries = count(); index < entries; ++index)
        if (const GuardedPtr<Graphic> graphic = graphicAt(index)) return graphic->size();
    return {};
}

bool GraphicSourceInput::isOnlyGraphic(int index) const {
    for (int other = 0, entries = count(); other < entries; ++other)
        if (other != index && graphicAt(other)) return false;
    return bool(graphicAt(index));
}

int GraphicSourceInput::selfTestIconIndex() const {
    const RCPtr<SetupItem> first = entryItem(0);
    return first ? first->getValueOr<int32_t>(VID_SELF_TEST_ICON_INDEX, 0) : 0;
}

double GraphicSourceInput::selfTestDelay() const {
    const RCPtr<SetupItem> first = entryItem(0);
    return first ? first->getValueOr<double>(VID_SELF_TEST_DELAY, 0) : 0;
}

// ---- Editing

void GraphicSourceInput::assignTo(SetupItem& gauge) const {
    gauge.removeReference(RID_GRAPHIC);
    gauge.setReference(RID_INPUT, channelItem->isValid() ? channelItem : nullptr);
}

RCPtr<SetupItem> GraphicSourceInput::unsharedSelectorItem() {
    return selectorItem() ? unshareSensor(*channelItem) : nullptr;
}

void GraphicSourceInput::setGraphic(int index, const GuardedPtr<Graphic>& graphic) {
    setGraphicReference(graphicReferenceNumber(index), graphic);
}

void GraphicSourceInput::setAltGraphic(int index, const GuardedPtr<Graphic>& graphic) {
    setGraphicReference(altGraphicReferenceNumber(index), graphic);
}

void GraphicSourceInput::setGraphicReference(uint16_t number, const GuardedPtr<Graphic>& graphic) {
    if (!channelItem->isValid()) return;
    const SetupUndoScope scope(*channelItem, selectorEditName());
    if (graphic)
        graphic->referFrom(*channelItem, number);
    else
        channelItem->removeReference(number);
}

void GraphicSourceInput::moveGraphics(int from, int to) {
    for (const auto numberOf : {graphicReferenceNumber, altGraphicReferenceNumber}) {
        const RCPtr<SetupItem> graphic = channelItem->getReference(numberOf(from));
        channelItem->removeReference(numberOf(from));
        if (graphic)
            channelItem->createReference(numberOf(to), VID_FILE_NAME, *graphic);
        else
            channelItem->removeReference(numberOf(to));
    }
}

bool GraphicSourceInput::insertEntry(int index) {
    const int entries = count();
    if (!selectorItem() || index < 0 || index > entries) return false;
    const SetupUndoScope scope(*channelItem, selectorEditName());
    const RCPtr<SetupItem> selector = unsharedSelectorItem();
    addBitmapSelectorState(selector.get(), nextFreeValue());
    entryItem(entries)->moveTo(index);
    if (index == 0 && entries > 0) moveSelfTest(*entryItem(1), *entryItem(0));
    for (int moved = entries - 1; moved >= index; --moved) moveGraphics(moved, moved + 1);
    if (const int icon = selfTestIconIndex(); icon >= index && icon < entries) setSelfTestIconIndex(icon + 1);
    setGraphic(index, nullptr);
    setAltGraphic(index, nullptr);
    return true;
}

bool GraphicSourceInput::deleteEntry(int index) {
    const int entries = count();
    if (entries <= fewestEntries || index < 0 || index >= entries) return false;
    const SetupUndoScope scope(*channelItem, selectorEditName());
    const RCPtr<SetupItem> selector = unsharedSelectorItem();
    if (index == 0) moveSelfTest(*entryItem(0), *entryItem(1));
    selector->removeItemAt(TID_GROUP, index);
    setGraphic(index, nullptr);
    setAltGraphic(index, nullptr);
    for (int moved = index + 1; moved < entries; ++moved) moveGraphics(moved, moved - 1);
    if (const int icon = selfTestIconIndex(); icon >= index && icon > 0)
        setSelfTestIconIndex(icon > index ? icon - 1 : 0);
    return true;
}

void GraphicSourceInput::setCount(int newCount) {
    if (newCount < fewestEntries || !selectorItem()) return;
    const SetupUndoScope scope(*channelItem, selectorEditName());
    while (count() > newCount) removeLastEntry();
    while (count() < newCount) appendEntry();
}

template <class Number>
void GraphicSourceInput::setSelfTestValue(uint16_t vid, Number value) {
    const RCPtr<SetupItem> first = entryItem(0);
    if (!first || first->getValueTP<Number>(vid) == value) return;
    const SetupUndoScope scope(*channelItem, selectorEditName());
    unsharedSelectorItem()->itemAt(TID_GROUP, 0)->insertValueT<Number>(vid, value);
}

void GraphicSourceInput::setSelfTestIconIndex(int index) {
    setSelfTestValue<int32_t>(VID_SELF_TEST_ICON_INDEX, index);
}

void GraphicSourceInput::setSelfTestDelay(double seconds) {
    setSelfTestValue<double>(VID_SELF_TEST_DELAY, seconds);
}
