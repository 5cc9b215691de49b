/*
 * Surrounds the shared table with the fields of a logic channel. The handlers from bindControls
 * write through LogicChannelInfo, LogicConditionList or LEDSetup, and refresh reads the values
 * back into the controls. info() and ledSetup() look up the current channel on each call, so a
 * handler doesn't hold on to one that was shown before. refresh ends with followSetup and
 * showWhatTheDisplayHas, which depend on the setup and its display as well as on the channel.
 */
#include "features/logic/logic_editor_page_channel.h"

#include "features/leds/led_setup.h"
#include "features/logic/logic_condition_model.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/pickers/channel_picker.h"
#include "widgets/actions/help_id.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/double_edit.h"
#include "widgets/inputs/spin_box.h"
#include "widgets/layout/sizer_chain.h"

using qwx::SizerChain;

namespace {

// In the order of alarmLeds, as both arrays are read with the same index: 0 is left and 1 is
// right.
constexpr LEDSetup::KlxLedId ledsOfBoxes[] = {LEDSetup::KlxLedId::Left, LEDSetup::KlxLedId::Right};

} // namespace

LogicEditorPageChannel::LogicEditorPageChannel(wxWindow* parent)
    : LogicEditorPage(parent, std::make_unique<LogicConditionModel>(),
                      "LogicEditorPageChannel/conditionEditor"),
      preDelay(createTimeEdit("LogicEditorPageChannel/editPreDelay",
                              [this](double seconds) { info().setPreDelayTime(seconds); })),
      retriggerTime(createTimeEdit("LogicEditorPageChannel/editRetriggerTime",
                                   [this](double seconds) { info().setRetriggerTime(seconds); })),
      latch(new qwx::CheckBox(this)),
      latchTimeout(new qwx::SpinBoxDouble(this, 0, LogicChannelInfo::longestTime, 0, 1)),
      latchReset(new ChannelPicker(this)),
      alarmLeds{new qwx::CheckBox(this), new qwx::CheckBox(this)} {
    quor::AssignHelpId("LogicEditorPageChannel/conditionGrid", &table->grid());
    quor::AssignHelpId("LogicEditorPageChannel/latchLabel", latch);
    quor::AssignHelpId("LogicEditorPageChannel/latchTimeoutSpin", latchTimeout);
    quor::AssignHelpId("LogicEditorPageChannel/latchResetChannel", latchReset);
    quor::AssignHelpId("LogicEditorPageChannel/triggerLeftLed", alarmLeds[0]);
    quor::AssignHelpId("LogicEditorPageChannel/triggerRightLed", alarmLeds[1]);
    // The five columns share the width in sixths: 2/6 for the input and 1/6 for each of the other
    // four, together 6/6. These are the defaults, so they must be set before restoreColumns.
    table->grid().setColumnFractions(std::array{2 / 6.0, 1 / 6.0, 1 / 6.0, 1 / 6.0, 1 / 6.0});
    // Replaces the maximum that createTimeEdit has set, as the pre-delay has a limit of its own.
    preDelay->setMaximum(LogicChannelInfo::longestPreDelay);
    restoreColumns();
    // Must come before reload: latchTimeoutLabel is null until then, and showWhatTheDisplayHas
    // calls Show() on it.
    layOut();
    bindControls();
    reload();
}

void LogicEditorPageChannel::layOut() {
    wxWindow* const preDelayLabel = createLabel("LogicEditorPageChannel/labelPreDelay");
    wxWindow* const retriggerLabel = createLabel("LogicEditorPageChannel/labelRetriggerTime");
    wxWindow* const latchDivider = createDivider("LogicEditorPageChannel/latchingDivider");
    wxWindow* const resetLabel = createLabel("LogicEditorPageChannel/latchResetLabel");
    wxWindow* const ledDivider = createDivider("LogicEditorPageChannel/ledNotificationBox");
    // The timeout has its own firmware gate, so its label and field are kept out of latchControls.
    latchTimeoutLabel = createLabel("LogicEditorPageChannel/latchTimeoutLabel");
    delayControls = {preDelayLabel, preDelay, retriggerLabel, retriggerTime};
    latchControls = {latchDivider, latch, resetLabel, latchReset};
    ledControls = {ledDivider, alarmLeds[0], alarmLeds[1]};

    resetLabel->SetMinSize({preDelayLabel->GetBestSize().x, -1}); // both groups have columns of equal width
    latchTimeout->SetMinSize({preDelay->GetBestSize().x, -1});
    auto delays = SizerChain::flex(0, 2);
    delays.add(preDelayLabel, 0, wxALIGN_CENTRE_VERTICAL).add(preDelay);
    delays.add(retriggerLabel, 0, wxALIGN_CENTRE_VERTICAL).add(retriggerTime);
    auto latching = SizerChain::flex(0, 2);
    latching.add(latchTimeoutLabel, 0, wxALIGN_CENTRE_VERTICAL).add(latchTimeout);
    latching.add(resetLabel, 0, wxALIGN_CENTRE_VERTICAL).add(latchReset, 0, wxEXPAND).growColumn(1);
    auto leds = SizerChain::horizontal();
    leds.add(alarmLeds[0]).add(alarmLeds[1]);

    auto page = SizerChain::vertical();
    page.add(createDivider("LogicEditorPageChannel/conditionBox"), 0, wxEXPAND).add(table, 1, wxEXPAND);
    page.add(createDivider("LogicEditorPageChannel/timeoutsBox"), 0, wxEXPAND).add(delays);
    page.add(latchDivider, 0, wxEXPAND).add(latch).add(latching, 0, wxEXPAND);
    page.add(ledDivider, 0, wxEXPAND).add(leds);
    SetSizer(page.build());
}

void LogicEditorPageChannel::bindControls() {
    // The given group isn't needed, because LogicConditionList finds the place for the condition
    // from the channel.
    table->addItems = [this](SetupGroup&) { return SetupItems{LogicConditionList(info()).addCondition()}; };
    latch->clicked.connect(this, [this](bool isOn) { edit([&] { info().setLatch(isOn); }); });
    latchTimeout->valueChanged.connect(
        this, [this](double seconds) { edit([&] { info().setLatchTimeout(seconds); }); });
    latchReset->channelChanged.connect(this, [this] {
        // Read before edit(), whose reload sets the picker's model again. Without a matching
        // channel, null is written as the reset channel.
        const SetupChannel* const reset = latchReset->matchingMember();
        edit([&] { info().setLatchResetChannel(reset ? reset->item() : nullptr); });
    });
    for (size_t place = 0; place < alarmLeds.size(); ++place) {
        // `place` is captured by value, since the loop is long over when a box is clicked.
        alarmLeds[place]->clicked.connect(this, [this, place](bool isOn) {
            edit([&] {
                // A result that isn't null also proves that channelItem() isn't null, so it can be
                // dereferenced below.
                if (LEDSetup* const leds = ledSetup())
                    leds->setLedTrigger(ledsOfBoxes[place], *channelItem(), isOn);
            });
        });
    }
}

LogicChannelInfo LogicEditorPageChannel::info() const {
    // channelItem() is tested first because channel() may be null. `&` binds more tightly than
    // `&&`, so the Alarm flag is tested as a whole.
    return LogicChannelInfo(channelItem() && channel()->flags() & ChannelFlag::Alarm ? channel() : nullptr);
}

LEDSetup* LogicEditorPageChannel::ledSetup() const {
    LEDSetup* const leds = channelItem() ? channel()->getSetup().findPart<LEDSetup>().get() : nullptr;
    return leds && leds->hasAlarmLeds() ? leds : nullptr;
}

void LogicEditorPageChannel::setChannel(Channel* newChannel) {
    // Closes the dialog while the former channel is still set, so that a choice made in it can't
    // be written to the new one.
    if (newChannel != channel()) latchReset->closeDialog();
    LogicEditorPage::setChannel(newChannel);
}

void LogicEditorPageChannel::refresh() {
    LogicEditorPage::refresh();
    const LogicChannelInfo shown = info();
    // Stays null for a channel that isn't a logic channel, which disables the page and empties the
    // picker's model below.
    Setup* const setup = shown.channelItem() ? &channel()->getSetup() : nullptr;
    Enable(setup && setup->getSetupKind() != Setup::Kind::Locked &&
           !(channel()->flags() & ChannelFlag::Predefined));

    showTime(*preDelay, shown.preDelaySeconds());
    showTime(*retriggerTime, shown.retriggerSeconds());
    // Applies in addition to the state of the page: an editable channel without a timing item
    // still has its delays disabled.
    for (wxWindow* const control : delayControls) control->Enable(bool(shown.timingItem()));
    latch->SetValue(shown.latch());
    // As in showTime, an unchanged value isn't set again, so that a refresh doesn't disturb
    // typing.
    if (latchTimeout->value() != shown.latchTimeoutSeconds())
        latchTimeout->showValue(shown.latchTimeoutSeconds());
    // Comes before followSetup, which compares the picker's channel with the stored one.
    latchReset->setModel(
        setup ? setup->part<UnifiedChannelModel>().getChannelFilterModel(ChannelFlag::Numeric) : nullptr);
    followSetup();
    showWhatTheDisplayHas();
}

/// Shows which LEDs the channel triggers, and which channel resets its latch.
void LogicEditorPageChannel::followSetup() {
    const LEDSetup* const leds = ledSetup();
    for (size_t place = 0; place < alarmLeds.size(); ++place)
        alarmLeds[place]->SetValue(leds && leds->isLedTrigger(ledsOfBoxes[place], *channelItem()));
    // With a reset channel, the picker is set only if it shows a different one. Without one, it is
    // set each time, so that no former channel remains in it.
    const quor::RCPtr<SetupItem> reset = info().latchResetChannel();
    if (!reset || unifiedChannelOfItem(reset) != latchReset->channel())
        latchReset->setReferenceOf(info().channelItem(), RID_RESET_SOURCE);
}

// Without a channel, both gates are default ones. The LED boxes depend on the setup's LEDSetup
// instead of a gate.
void LogicEditorPageChannel::showWhatTheDisplayHas() {
    const DisplayTypeInfo* const type = channelItem() ? &channel()->getSetup().getDisplayType() : nullptr;
    const FirmwareGate latchGate = type ? type->hasLogicChannelLatch : FirmwareGate();
    const FirmwareGate timeoutGate = type ? type->logicChannelLatchTimeout : FirmwareGate();
    const Windows timeoutControls{latchTimeoutLabel, latchTimeout};

    for (wxWindow* const control : latchControls) control->Show(latchGate.canBeAvailable());
    for (wxWindow* const control : timeoutControls) control->Show(timeoutGate.canBeAvailable());
    for (wxWindow* const control : ledControls) control->Show(ledSetup());
    quor::setToolTipNote(*latch, latchGate.description());
    for (wxWindow* const control : timeoutControls) quor::setToolTipNote(*control, timeoutGate.description());
    // The best size is cached and changes as controls are shown or hidden, so the cached one is
    // dropped before the layout.
    InvalidateBestSize();
    Layout();
}
