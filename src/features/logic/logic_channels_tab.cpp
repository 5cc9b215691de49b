/*
 * Shows the logic channels in a list and, if the setup has alarm LEDs, adds two check box columns
 * that choose which channels trigger the left and the right LED. The check marks aren't stored in
 * the channels: the columns read and write them through the setup's LED part. setSetup rebuilds
 * columns, width and signal connection for each new setup, and the LED part's signal then
 * refreshes the list.
 */
#include "features/logic/logic_channels_tab.h"

#include "features/leds/led_setup.h"
#include "framework/base/translate.h"
#include "setup/channels/unified_channel.h"
#include "setup/model/setup.h"
#include "setup/pickers/channel_list_proxy.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/grid/model_grid.h"
#include "widgets/windows/run_guarded.h"

namespace {

/// Makes the column for an alarm LED. `window` is the parent of error messages.
ChannelListProxy::Column alarmLedColumn(wxWindow* window, const quor::String& title, LEDSetup::KlxLedId led) {
    ChannelListProxy::Column column;
    column.text = title;
    column.columnId = 1 + int(led);
    column.flagsGetter = [](const UnifiedChannel* channel) {
        using namespace quor::ModelFlag;
        // Without flags the cell has no check box. The item is tested as well, since a channel may
        // still be listed when its item is no longer valid.
        if (!(channel->flags() & ChannelFlag::Alarm) || !channel->item()->isValid()) return 0;
        const bool isLocked = channel->getSetup().getSetupKind() == Setup::Kind::Locked;
        // In a locked setup the mark stays visible but is fixed.
        return Enabled | CheckBox | (isLocked ? FixedCheck : 0);
    };
    const auto isTrigger = [led](const UnifiedChannel* channel) {
        const SetupItem& item = *channel->item();
        // The validity test must come first, because the setup is reached through the item.
        return quor::Variant(item.isValid() && item.getSetup().part<LEDSetup>().isLedTrigger(led, item));
    };
    column.bindCheck(isTrigger, [window, led](const UnifiedChannel* channel, const quor::Variant& isOn) {
        return !runGuarded(window, [&] {
            channel->getSetup().part<LEDSetup>().setLedTrigger(led, *channel->item(), isOn.toBool());
        });
    });
    // Sorting by this column separates the channels that trigger the LED from the others.
    column.roleGetters[quor::ValueRole::SortKey] = isTrigger;
    return column;
}

} // namespace

LogicChannelsTab::LogicChannelsTab(wxWindow* parent)
    : LogicEditorTab(parent, {.name = "LogicChannelsTab",
                              .filter = ChannelFlag::Alarm,
                              .newChannelKind = ChannelKind::Logic,
                              .listTitle = "Logic Channels",
                              .emptyText = "No Logic Channels",
                              .editorWidth = 600}) {}

void LogicChannelsTab::setSetup(const std::shared_ptr<Setup>& newSetup) {
    // The former setup's connection and columns go before the new setup arrives. The early return
    // below relies on this: a null setup, or one without alarm LEDs, ends up with neither.
    ledsChanged.disconnect();
    listProxy()->setFurtherColumns({});
    LogicEditorTab::setSetup(newSetup);

    const std::shared_ptr<LEDSetup> leds = newSetup ? newSetup->findPart<LEDSetup>() : nullptr;
    const bool hasLeds = leds && leds->hasAlarmLeds();
    // The width is a multiple of the font's line height, so it grows with the font: a line height
    // of 20 gives 360.
    const int leastWidthWithLeds = 18 * qwx::guiFontLineHeight(); // for the titles of the LED columns
    channelList->SetMinSize({hasLeds ? leastWidthWithLeds : -1, -1});
    Layout();
    if (!hasLeds) return;
    listProxy()->setFurtherColumns(
        {alarmLedColumn(this, quor::translate("Left: Yellow"), LEDSetup::KlxLedId::Left),
         alarmLedColumn(this, quor::translate("Right: Red"), LEDSetup::KlxLedId::Right)});
    // The three shares add up to 1, with the largest for the channels and equal ones for the LEDs.
    channelList->channelGrid().setColumnFractions(std::array{0.4, 0.3, 0.3});
    // A trigger can change without any change to a channel, so the list has to be told. The
    // connection is kept so that the next call can cut it.
    ledsChanged = leds->changed.connect(this, [this] { listProxy()->notifyChanged(); });
}
