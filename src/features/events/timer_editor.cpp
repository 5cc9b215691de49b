/*
 * Shows the settings of a timer channel and writes each edit back to it. The controls are only a
 * view: a committed value goes through `change`, which reads all settings from the channel,
 * replaces one, writes them back and reloads the page, so a value that was limited or refused is
 * corrected on screen. `refresh` fills the controls and hides the sections and triggers that the
 * timer's kind or the display doesn't use. The quick setup dialogs bypass the fields and configure
 * the channel directly. Writing can destroy the page, hence the guards around it.
 */
#include "features/events/timer_editor.h"

#include <limits>

#include "features/events/distance_timer_dialog.h"
#include "features/events/speed_timer_dialog.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/pickers/channel_picker.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/inputs/radio_button.h"
#include "widgets/layout/sizer_chain.h"

using quor::String;
using quor::translate;
using quor::withHelpId;
using qwx::SizerChain;

namespace {

constexpr int timerGap = 10;
// In device-independent pixels; `FromDIP` scales it where it is used.
constexpr int timerNumberWidth = 64;
constexpr int inMiddle = wxALIGN_CENTRE_VERTICAL;

/// The keys of the labels, in the order of `timerEffects`.
constexpr const char* triggerLabelKeys[] = {
    "TimerEditor/triggerStartLabel",    "TimerEditor/triggerStopLabel",
    "TimerEditor/triggerResetLabel",    "TimerEditor/triggerStopUntilResetLabel",
    "TimerEditor/triggerToggleLabel",   "TimerEditor/triggerIncreaseLabel",
    "TimerEditor/triggerDecreaseLabel",
};
// Checks only the number of keys. A new effect also needs its key at the same position, or the
// labels shift against the triggers.
static_assert(std::size(triggerLabelKeys) == std::size(timerEffects));

/// Selects a value. If the box doesn't contain it, nothing is selected.
template <class Value>
void showChoice(qwx::DataBoundComboBox<Value>& box, Value value) {
    // Without this, the box would go on showing the choice of the timer shown before.
    if (!box.selectValue(value)) box.setSelection(-1);
}

} // namespace

// ---- The windows

TimerEditor::TimerEditor(wxWindow* parent) : ChannelEditorPage(parent) {
    auto all = SizerChain::vertical(timerGap);
    all.add(createName(), 0, wxEXPAND).add(createKinds(), 0, wxEXPAND);
    // Both sections are kept as sizers, so that `showSections` can hide them with everything in
    // them.
    initialValueSection = createInitialValue().build();
    performanceSection = createPerformance().build();
    all.add(initialValueSection, 0, wxEXPAND).add(performanceSection, 0, wxEXPAND);
    SetSizer(all.add(createTriggers(), 0, wxEXPAND).build());
    // Has to come last, as it fills controls that the calls above create.
    reload();
}

SizerChain TimerEditor::createName() {
    auto row = SizerChain::horizontal(timerGap);
    row.add(new qwx::Label(this, translate("Name")), 0, inMiddle);
    fields.name = withHelpId("TimerEditor/name", new qwx::TextEdit(this));
    fields.name->committed.connect(this, &TimerEditor::rename);
    row.add(fields.name, 1);
    return row;
}

SizerChain TimerEditor::createKinds() {
    kindDivider = withHelpId("TimerEditor/typeBox", new qwx::LabelDivider(this));
    auto row = SizerChain::horizontal(timerGap);
    // `kind` is captured by value because the click comes long after this function has returned.
    const auto addKind = [&](const char* helpKey, TimerKind kind, long style) {
        auto* const button = withHelpId(helpKey, new qwx::RadioButton(this, String(), style));
        button->clicked.connect(
            this, [this, kind] { change([kind](TimerSettings& settings) { settings.kind = kind; }); });
        row.add(button);
        return button;
    };
    // The first button opens the group and the following ones join it, so choosing one clears the
    // others. A button created in between with the same style would split the group.
    fields.performance = addKind("TimerEditor/typePerformance", TimerKind::Performance, wxRB_GROUP);
    fields.stopwatch = addKind("TimerEditor/typeStopwatch", TimerKind::Stopwatch, 0);
    fields.countDown = addKind("TimerEditor/typeCountDown", TimerKind::CountDown, 0);
    auto section = SizerChain::vertical(timerGap);
    section.add(kindDivider, 0, wxEXPAND).add(row);
    return section;
}

SizerChain TimerEditor::createInitialValue() {
    auto section = SizerChain::vertical(timerGap);
    section.add(withHelpId("TimerEditor/initialValueBox", new qwx::LabelDivider(this)), 0, wxEXPAND);
    // Two rows of five cells, filled row by row: first all labels, then all fields, so both have
    // to be added in the same order.
    auto grid = SizerChain::flex(2, 5, qwx::defaultBorder(), timerGap);
    for (const char* key : {"TimerEditor/hoursLabel", "TimerEditor/minutesLabel", "TimerEditor/secondsLabel",
                            "TimerEditor/millisecondsLabel"})
        grid.add(withHelpId(key, new qwx::Label(this)));
    // Kept for `showSections`, which can hide it alone. It is in the last column, so the other
    // columns stay aligned with their labels.
    adjustDeltaLabel = withHelpId("TimerEditor/adjustDeltaLabel", new qwx::Label(this));
    grid.add(adjustDeltaLabel);

    fields.hours = createTimeEdit("TimerEditor/hours", &TimerSettings::hours);
    fields.minutes = createTimeEdit("TimerEditor/minutes", &TimerSettings::minutes);
    fields.seconds = createTimeEdit("TimerEditor/seconds", &TimerSettings::seconds);
    fields.milliseconds = createTimeEdit("TimerEditor/milliseconds", &TimerSettings::milliseconds);
    fields.adjustDelta = withHelpId("TimerEditor/adjustDelta", new qwx::DoubleEdit(this));
    fields.adjustDelta->valueCommitted.connect(this, [this](double seconds) {
        // Entered in seconds but stored in thousandths, which is why `showValues` divides by 1000.
        change([=](TimerSettings& settings) { settings.adjustDelta = adjustDeltaOfSeconds(seconds); });
    });
    // The type is spelled out because the pointers have different types, from which the compiler
    // can't deduce a common one.
    for (wxWindow* const edit : std::initializer_list<wxWindow*>{fields.hours, fields.minutes, fields.seconds,
                                                                 fields.milliseconds, fields.adjustDelta}) {
        edit->SetMinSize({FromDIP(timerNumberWidth), -1});
        grid.add(edit, 0, wxEXPAND);
    }
    section.add(grid);
    return section;
}

SizerChain TimerEditor::createPerformance() {
    auto section = SizerChain::vertical(timerGap);
    section.add(withHelpId("TimerEditor/performanceTimerSetupDiv", new qwx::LabelDivider(this)), 0, wxEXPAND);
    fields.quickSetup = withHelpId("TimerEditor/performanceTimerQuickSetupButton",
                                   new qwx::Button(this, FindThemedPng("chevron-right-double")));
    fields.quickSetup->clicked.connect(this, &TimerEditor::showQuickSetupMenu);

    auto rows = SizerChain::flex(0, 2, timerGap, timerGap);
    // Returns the grid, so that the caller can chain the field that belongs in the second column.
    const auto addLabel = [&](const char* key) -> SizerChain& {
        return rows.add(withHelpId(key, new qwx::Label(this)), 0, inMiddle | wxALIGN_RIGHT);
    };
    fields.input = createPicker("TimerEditor/performanceTimerInput", &TimerSettings::input);
    addLabel("TimerEditor/performanceTimerInputLabel").add(fields.input, 0, wxEXPAND);

    // Starts with a unit system of its own, as there is no channel yet; `offerInputs` replaces it
    // with that of the setup.
    fields.inputUnits = withHelpId("TimerEditor/performanceTimerInputUnits",
                                   new qtr::UnitSelector(this, std::make_shared<quor::units::UnitSystem>()));
    fields.inputUnits->unitChanged.connect(this, [this](const quor::units::UnitID& units) {
        change([&](TimerSettings& settings) { settings.inputUnits = units; });
    });
    addLabel("TimerEditor/performanceTimerInputUnitsLabel").add(fields.inputUnits, 0, wxEXPAND);
    // Must come before `createOperationRow`, which takes the width of its box from the start
    // comparator created here.
    addLabel("TimerEditor/performanceTimerStartWhen").add(createStartRow(), 0, wxEXPAND);

    fields.startCondition =
        createPicker("TimerEditor/performanceTimerStartANDInput", &TimerSettings::startCondition);
    auto condition = SizerChain::horizontal(timerGap);
    condition.add(fields.startCondition, 1);
    condition.add(withHelpId("TimerEditor/performanceTimerStartANDCondition", new qwx::Label(this)), 0,
                  inMiddle);
    addLabel("TimerEditor/performanceTimerStartAND").add(condition, 0, wxEXPAND);

    addLabel("TimerEditor/performanceTimerStopWhen").add(createOperationRow(), 0, wxEXPAND);
    // The spacer fills the label column, so the stop comparator and its limit line up below the
    // operation they belong to.
    rows.addSpacer(0).add(createStopRow(), 0, wxEXPAND).growColumn(1);
    section.add(fields.quickSetup).add(rows, 0, wxEXPAND);
    return section;
}

SizerChain TimerEditor::createStartRow() {
    fields.startComparator =
        createComparatorBox("TimerEditor/performanceTimerStartComparator", &TimerSettings::startComparator);
    fields.startLimit = createLimit("TimerEditor/performanceTimerStartLimit", &TimerSettings::startLimit);
    auto row = SizerChain::horizontal(timerGap);
    row.add(fields.startComparator, 0, wxEXPAND).add(fields.startLimit, 1, wxEXPAND);
    return row;
}

SizerChain TimerEditor::createOperationRow() {
    fields.operation = withHelpId("TimerEditor/performanceTimerValueOperation",
                                  new qwx::DataBoundComboBox<TimerOperation>(this));
    fields.operation->appendItems({{translate("Input Value"), TimerOperation::InputValue},
                                   {translate("Integrated Value"), TimerOperation::Integrated},
                                   {translate("Summed Value"), TimerOperation::Summed},
                                   {translate("Value Offset"), TimerOperation::Offset}});
    // Gives the boxes of the start and stop conditions the same minimum size, so that they align.
    fields.operation->SetMinSize(fields.startComparator->GetMinSize());
    fields.operation->valueChanged.connect(this, [this](TimerOperation operation) {
        change([=](TimerSettings& settings) { settings.operation = operation; });
    });
    fields.valueUnits = withHelpId("TimerEditor/performanceTimerValueUnits", new qwx::Label(this));
    auto row = SizerChain::horizontal(timerGap);
    row.add(fields.operation, 0, wxEXPAND).add(fields.valueUnits, 0, inMiddle);
    return row;
}

SizerChain TimerEditor::createStopRow() {
    fields.stopComparator =
        createComparatorBox("TimerEditor/performanceTimerStopComparator", &TimerSettings::stopComparator);
    fields.stopLimit = createLimit("TimerEditor/performanceTimerStopLimit", &TimerSettings::stopLimit);
    qwx::setNumberKind(*fields.stopLimit, [this] { // if a speed is integrated, the limit is a distance
        // Taken from the box, not from the stored settings. If nothing is selected there, the
        // limit has the unit of the input itself.
        const TimerOperation operation = fields.operation->value().value_or(TimerOperation::InputValue);
        return quor::units::NumberKind{.unit = {valueUnitsText(operation, inputKind(channelItem()).unit)}};
    });
    auto row = SizerChain::horizontal(timerGap);
    row.add(fields.stopComparator, 0, wxEXPAND).add(fields.stopLimit, 1, wxEXPAND);
    return row;
}

SizerChain TimerEditor::createTriggers() {
    triggersDivider = withHelpId("TimerEditor/triggersBox", new qwx::LabelDivider(this));
    auto rows = SizerChain::flex(0, 2, qwx::defaultBorder(), timerGap);
    // One index connects the row, its effect and its label key, so all three sequences have to
    // keep the same order.
    for (size_t row = 0; row < triggerRows.size(); ++row) {
        auto* const label = withHelpId(triggerLabelKeys[row], new qwx::Label(this));
        rows.add(label, 0, inMiddle)
            .add(triggerRows[row].create(this, timerEffects[row], label), 0, wxEXPAND);
    }
    auto section = SizerChain::vertical(timerGap);
    section.add(triggersDivider, 0, wxEXPAND).add(rows.growColumn(1), 0, wxEXPAND);
    return section;
}

// A template because the time members may differ in width; the field itself takes 64-bit numbers.
template <class Value>
qwx::UIntEdit* TimerEditor::createTimeEdit(const char* helpKey, Value TimerSettings::* value) {
    auto* const edit = withHelpId(helpKey, new qwx::UIntEdit(this));
    edit->valueCommitted.connect(this, [this, value](uint64_t entered) {
        constexpr Value most = std::numeric_limits<Value>::max();
        // Limits the number before narrowing it. For an 8-bit member, 300 becomes 255, where a
        // plain cast would wrap it to 44.
        const auto held = Value(std::min<uint64_t>(entered, most));
        change([=](TimerSettings& settings) { settings.*value = held; });
    });
    return edit;
}

// Serves both limits; the pointer to member tells which one to write.
qwx::DoubleEdit* TimerEditor::createLimit(const char* helpKey, double TimerSettings::* limit) {
    auto* const edit = withHelpId(helpKey, new qwx::DoubleEdit(this));
    edit->SetMinSize({FromDIP(timerNumberWidth), -1});
    // Asked for through a function, because the input and its unit can change while the field
    // exists. `createStopRow` replaces this for the stop limit, whose unit also depends on the
    // operation.
    qwx::setNumberKind(*edit, [this] { return inputKind(channelItem()); });
    edit->valueCommitted.connect(this, [this, limit](double entered) {
        change([=](TimerSettings& settings) { settings.*limit = entered; });
    });
    return edit;
}

qwx::DataBoundComboBox<Comparator>* TimerEditor::createComparatorBox(const char* helpKey,
                                                                     Comparator TimerSettings::* comparator) {
    auto* const box = withHelpId(helpKey, new qwx::DataBoundComboBox<Comparator>(this));
    for (const ComparisonOperatorInfo& each : comparisonOperators())
        box->appendItem(comparisonOperatorSymbol(each.code) + " (" + comparisonOperatorName(each.code) + ")",
                        each.code);
    // The items were added after the box was created, so a size cached earlier could be too narrow
    // for the longest one.
    box->InvalidateBestSize();
    box->SetMinSize(box->GetBestSize());
    box->valueChanged.connect(this, [this, comparator](Comparator chosen) {
        change([=](TimerSettings& settings) { settings.*comparator = chosen; });
    });
    return box;
}

ChannelPicker* TimerEditor::createPicker(const char* helpKey, TimerInput TimerSettings::* input) {
    auto* const picker = withHelpId(helpKey, new ChannelPicker(this));
    picker->channelChanged.connect(this, [this, input](UnifiedChannel* chosen) {
        // Stores the channel in the member given by `input`, so one function serves both the
        // measured input and the start condition.
        change([=](TimerSettings& settings) { settings.*input = chosen; });
    });
    return picker;
}

TriggerSelectorUI& TimerEditor::triggerRow(EventEffectCode effect) {
    // An effect that isn't in `timerEffects` gives an index past the end, for which `at` throws
    // instead of returning a wrong row.
    return triggerRows.at(std::ranges::find(timerEffects, effect) - std::begin(timerEffects));
}

// ---- Showing the timer

void TimerEditor::refresh() {
    Channel* const timer = channelItem() ? channel() : nullptr;
    // Decides how careful the refresh has to be: for the same timer, unfinished typing is kept and
    // the offered inputs stay. A different timer, or none, replaces everything.
    const bool isSameTimer = timer && filledFrom == timer;
    if (!isSameTimer) {
        filledFrom = timer;
        offerInputs();
    }
    // Without a timer the controls get default settings, so that nothing of the previous timer
    // remains visible.
    const TimerSettings settings = timer ? TimerSettings::read(*timer) : TimerSettings();
    // The name and kind of a predefined timer are fixed; its other settings can still be edited.
    const bool isOwn = timer && !channelItem()->isPredefined();
    fields.name->SetEditable(isOwn);
    for (wxWindow* const window : std::initializer_list<wxWindow*>{kindDivider, fields.performance,
                                                                   fields.stopwatch, fields.countDown})
        window->Enable(isOwn);
    showValues(settings, isSameTimer);
    showInputs(settings);
    showTriggers(settings.kind);
    showSections(settings.kind);
    // Disables the whole page if there is no timer, whatever was enabled above.
    Enable(timer);
    // Sections and rows may have been shown or hidden, so the space has to be distributed anew.
    Layout();
}

/// Updates inputs and triggers, which can change without the timer.
void TimerEditor::followSetup() {
    // Leaves names and numbers alone, so changes elsewhere in the setup don't disturb what the
    // user is typing.
    if (!channelItem()) return;
    const TimerSettings settings = TimerSettings::read(*channel());
    showInputs(settings);
    showTriggers(settings.kind);
}

void TimerEditor::showValues(const TimerSettings& settings, bool keepsTyping) {
    // Unfinished text counts only while the same timer is shown. After a switch it belongs to the
    // previous timer and has to give way.
    const auto isTyped = [=](const qwx::TextEdit* edit) { return keepsTyping && edit->isUnfinished(); };
    const auto show = [&](auto* edit, auto value) {
        // The text is checked as well, so that an empty field gets its number even if its value
        // already equals the one to show.
        if (!isTyped(edit) && (edit->value() != value || edit->text().empty())) edit->setValue(value);
    };
    if (!isTyped(fields.name) && fields.name->text() != channelName()) fields.name->setText(channelName());
    // A kind that is neither stopwatch nor performance is shown as count down, so one button is
    // always set.
    const TimerKind kind = settings.kind;
    (kind == TimerKind::Stopwatch     ? fields.stopwatch
     : kind == TimerKind::Performance ? fields.performance
                                      : fields.countDown)
        ->SetValue(true);
    show(fields.hours, settings.hours);
    show(fields.minutes, settings.minutes);
    show(fields.seconds, settings.seconds);
    show(fields.milliseconds, settings.milliseconds);
    show(fields.adjustDelta, settings.adjustDelta / 1000.0);
    show(fields.startLimit, settings.startLimit);
    show(fields.stopLimit, settings.stopLimit);
    showChoice(*fields.startComparator, settings.startComparator);
    showChoice(*fields.stopComparator, settings.stopComparator);
    showChoice(*fields.operation, settings.operation);
    const quor::units::NumberKind input = inputKind(channelItem());
    fields.valueUnits->SetLabelText(
        valueUnitsText(settings.operation, {input.abbreviation(), input.unit.quantity}));
}

void TimerEditor::offerInputs() {
    // Stays null without a timer, which leaves the pickers without channels to offer.
    quor::RefCountedGuardedPtr<ChannelFilterModel> offered;
    if (channelItem()) {
        Setup& setup = channel()->getSetup();
        offered = setup.part<UnifiedChannelModel>().getChannelFilterModel(inputChannelFilter());
        fields.inputUnits->setUnits(setup.getUnitSystem());
    }
    for (ChannelPicker* const picker : {fields.input, fields.startCondition}) {
        // A timer can't be its own input or start condition.
        picker->setExcludedChannel(channel());
        picker->setModel(offered);
    }
}

void TimerEditor::showInputs(const TimerSettings& settings) {
    fields.inputUnits->showUnit(settings.inputUnits);
    fields.input->setChannel(settings.input.get(), settings.input.lost);
    fields.startCondition->setChannel(settings.startCondition.get(), settings.startCondition.lost);
}

void TimerEditor::showTriggers(TimerKind kind) {
    triggersDivider->Show(bool(channelItem()));
    for (TriggerSelectorUI& row : triggerRows) {
        // Which triggers exist depends on both the display and the kind of timer, so a change of
        // kind can show or hide rows.
        const bool isOffered =
            channelItem() && hasTimerTrigger(channel()->getSetup().getDisplayType(), kind, row.effect());
        row.setRowShown(isOffered);
        // A hidden row also gives up its channel, so it no longer refers to a timer it doesn't
        // apply to.
        row.setTarget(isOffered ? channel() : nullptr);
    }
}

void TimerEditor::showSections(TimerKind kind) {
    const bool countsDown = channelItem() && kind == TimerKind::CountDown;
    // The delta is the amount by which triggers adjust the time, so it is offered only where the
    // display has the trigger for increasing it.
    const bool isAdjusted = countsDown && hasTimerTrigger(channel()->getSetup().getDisplayType(), kind,
                                                          EventEffectCode::Increase);
    // Affects everything in the section, including the delta and its label. These are therefore
    // set afterwards; the other way round they would reappear with the section.
    initialValueSection->ShowItems(countsDown);
    adjustDeltaLabel->Show(isAdjusted);
    fields.adjustDelta->Show(isAdjusted);
    performanceSection->ShowItems(kind == TimerKind::Performance);
}

// ---- Changing it

void TimerEditor::change(const std::function<void(TimerSettings&)>& edit) {
    // Reads the settings at the time of writing rather than when they were shown, so only the
    // edited member differs from what the channel holds now. The function without parameters
    // selects the other overload, which does the checks and the reload.
    change([&] {
        TimerSettings settings = TimerSettings::read(*channel());
        edit(settings);
        settings.write(*channel());
    });
}

void TimerEditor::change(const std::function<void()>& edit) {
    if (!mayWrite()) return;
    // `write` can have listeners that destroy this page, so members may be used afterwards only if
    // the guard says so.
    const quor::Guard self(this);
    write("Modified Timer Channel", edit);
    if (self.isAlive()) reload(); // the timer may have limited the number
}

void TimerEditor::rename(const String& name) {
    // Null if writing isn't allowed, so the next line covers both that and a missing unified
    // channel.
    UnifiedChannel* const timer = mayWrite() ? channel()->unifiedChannel() : nullptr;
    if (!timer || channelItem()->isPredefined()) return;
    const quor::Guard self(this);
    write("Modified Timer Channel", [&] {
        // Kept for comparison, because the rename can be refused or can leave the name as it was.
        // The settings are written again only if the stored name really changed.
        const String oldName = channelItem()->getString(VID_NAME);
        timer->getSetup().part<UnifiedChannelModel>().renameChannel(*timer, name);
        if (channelItem()->getString(VID_NAME) != oldName) TimerSettings::read(*timer).write(*timer);
    });
    if (self.isAlive()) reload(); // the name may have been refused
}

void TimerEditor::showQuickSetupMenu() {
    qwx::MenuPopup menu;
    menu.append(translate("Distance Timer..."), [this] { setUpDistanceTimer(); });
    menu.append(translate("Speed Range Timer..."), [this] { setUpSpeedTimer(); });
    // The rectangle is relative to this page, as the button is its direct child, so the menu opens
    // right below the button. The call blocks until the menu closes, so the menu can be a local
    // variable.
    PopupMenu(&menu, fields.quickSetup->GetRect().GetBottomLeft());
}

void TimerEditor::setUpDistanceTimer() {
    if (!mayWrite()) return;
    const quor::Guard self(this);
    // The event loop runs while the dialog is open, so the timer may be deleted or another one
    // shown in the meantime. The guarded pointer makes both cases detectable.
    const quor::GuardedPtr<Channel> timer = channel();
    DistanceTimerDialog dialog(this);
    // The order matters: `channel()` belongs to this page, so it may be called only once the page
    // is known to be alive. If the timer is no longer the one the dialog was opened for, the input
    // is dropped.
    if (dialog.ShowModal() != wxID_OK || !self.isAlive() || timer != channel()) return;
    write("Configure Distance Timer",
          [&] { configureDistanceTimer(*timer, dialog.distance->value(), dialog.speedUnit()); });
}

void TimerEditor::setUpSpeedTimer() {
    if (!mayWrite()) return;
    const quor::Guard self(this);
    const quor::GuardedPtr<Channel> timer = channel();
    // Takes the setup from the timer, since the dialog offers the units of that setup.
    SpeedTimerDialog dialog(this, timer->getSetup());
    if (dialog.ShowModal() != wxID_OK || !self.isAlive() || timer != channel()) return;
    // The checks are the same as for the distance timer. With the dialog's default numbers, the
    // timer is configured from 0 to 60 in the chosen unit.
    write("Configure Speed Timer", [&] {
        configureSpeedTimer(*timer, dialog.from->value(), dialog.to->value(), dialog.units->unit());
    });
}
