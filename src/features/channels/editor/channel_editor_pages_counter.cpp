/*
 * Builds pages for counting channels from a list of settings. The functions that add rows make the
 * controls and append a pair of functions to `settings`: one shows a value of an item, the other
 * stores it. `showValues` runs the first of each pair and `apply`, which the controls call when
 * the user changes them, runs the second, both on the item that `holderItem` chooses. A derived
 * constructor adds its settings first and then calls `finish`, which lays out the rows collected
 * so far.
 */
#include "features/channels/editor/channel_editor_pages_counter.h"

#include "setup/channels/channel_limits.h"
#include "setup/sensors/sensor_properties.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/double_edit.h"
#include "widgets/inputs/radio_button.h"

namespace {

// Takes the property by value, so loading changes a copy. The property that a setting keeps stays
// as it was, and nothing read from one item carries over to the next.
template <class Property>
auto storedOrUsual(Property property, const SetupItem& item) {
    property.load(item);
    return property.value();
}

} // namespace

ChannelEditorPageCounter::ChannelEditorPageCounter(wxWindow* parent, const char* helpGroup,
                                                   const char* stepName, Holder holder)
    : ChannelEditorPageTriggered(parent, helpGroup), stepName(stepName), holder(holder) {}

qwx::DoubleEdit* ChannelEditorPageCounter::createNumber(const char* key, double value) {
    qwx::DoubleEdit* const edit = controls.number(key, value);
    // Passed as a function and not as a value, since the channel, and with it the kind of its
    // output, can change after the page was built.
    qwx::setNumberKind(*edit, [this] { return outputKind(channelItem()); });
    return edit;
}

template <class Property>
void ChannelEditorPageCounter::addNumber(const char* key, Property property, qwx::CheckBox* needed) {
    qwx::Label* const label = controls.label((std::string(key) + "Label").c_str());
    qwx::DoubleEdit* const edit = createNumber(key, property.value());
    rows.add(label, 0, wxALIGN_CENTRE_VERTICAL).add(edit);
    // Label and field are both listed, so that the row is enabled or disabled as a whole.
    if (needed) dependants.insert(dependants.end(), {{label, needed}, {edit, needed}});
    edit->valueCommitted.connect(this, &ChannelEditorPageCounter::apply);
    // Both functions hold their own copies of the property and of the pointer to the field.
    // `mutable` lets `set` change the copy in the second one.
    settings.push_back({[=](const SetupItem& item) { edit->setValue(storedOrUsual(property, item)); },
                        [=](SetupItem& item) mutable { property.set(item, edit->value()); }});
}

template <class Property>
qwx::CheckBox* ChannelEditorPageCounter::addCheck(const char* key, Property property, qwx::CheckBox* needed) {
    auto* const box = controls.make<qwx::CheckBox>(key);
    // The empty spacer takes the place of the label, so the box lines up with the fields of other
    // rows.
    rows.addSpacer(0).add(box);
    if (needed) dependants.emplace_back(box, needed);
    box->clicked.connect(this, &ChannelEditorPageCounter::apply);
    settings.push_back({[=](const SetupItem& item) { box->SetValue(storedOrUsual(property, item)); },
                        [=](SetupItem& item) mutable { property.set(item, box->GetValue()); }});
    return box;
}

// The box shows whether the item has `VID_RESET_VALUE`, so a stored 0 still counts as a reset
// value. Without one, the field is disabled and shows `usual`; checking the box then stores that
// number, and unchecking it deletes the value.
void ChannelEditorPageCounter::addResetValue(double usual) {
    auto* const box = controls.make<qwx::CheckBox>("resetValueCheck");
    qwx::DoubleEdit* const edit = createNumber("resetValue", usual);
    rows.add(box, 0, wxALIGN_CENTRE_VERTICAL).add(edit);
    dependants.emplace_back(edit, box);
    box->clicked.connect(this, &ChannelEditorPageCounter::apply);
    edit->valueCommitted.connect(this, &ChannelEditorPageCounter::apply);
    const auto show = [=](const SetupItem& item) {
        box->SetValue(item.hasValue(VID_RESET_VALUE));
        edit->setValue(item.getValueOr<double>(VID_RESET_VALUE, usual));
    };
    const auto store = [=](SetupItem& item) {
        if (box->GetValue())
            item.changeValueT<double>(VID_RESET_VALUE, edit->value());
        else
            item.deleteValue(VID_RESET_VALUE);
    };
    settings.push_back({show, store});
}

void ChannelEditorPageCounter::finish(bool canBeAdjusted) {
    constexpr Trigger reset{"triggerResetLabel", EventEffectCode::Reset};
    if (canBeAdjusted)
        layOut(rows, {{"triggerIncreaseLabel", EventEffectCode::Increase},
                      {"triggerDecreaseLabel", EventEffectCode::Decrease},
                      reset});
    else
        layOut(rows, {reset});
    // `layOut` has to run first, as it sets the content to which the link is appended.
    GetSizer()->Add(createEventsLink().build());
    enableControls();
}

void ChannelEditorPageCounter::tellInput() {
    auto* const text = controls.make<qwx::IconLabel>("infoLabel", FindThemedPng("info"));
    // Index 1 is the place right after the heading, which `layOut` adds as the first part of the
    // content.
    GetSizer()->Insert(1, qwx::SizerChain::vertical().add(text).build());
}

void ChannelEditorPageCounter::showValues() {
    for (const Setting& setting : settings) setting.show(*holderItem());
    // Comes after the loop, because the rows to enable depend on the boxes that were just set.
    enableControls();
}

// Stores all settings in one write, whichever control was changed, so they end up under a single
// step name. The controls are updated before the test for a sensor, so that rows follow their
// boxes even without one.
void ChannelEditorPageCounter::apply() {
    enableControls();
    if (!sensorItem()) return;
    write(stepName, [this] {
        for (const Setting& setting : settings) setting.store(*holderItem());
    });
}

void ChannelEditorPageCounter::enableControls() {
    // Unchecking `applyLimits`, for example, disables the box `wraparound` as well as the labels
    // and fields of `minValue` and `maxValue`.
    for (const auto& [control, needed] : dependants) control->Enable(needed->GetValue());
}

// ---- The pages

ChannelEditorPageCalibrationFactor::ChannelEditorPageCalibrationFactor(wxWindow* parent)
    : ChannelEditorPageCounter(parent, "ChannelEditorPageCalibrationFactor",
                               "Configure calibration factor channel: %0", Holder::Channel) {
    const CalibrationFactorSensorProperties values;
    addNumber("initialValue", values.initialValue);
    addNumber("resolution", values.resolution);
    // Created before the three rows that depend on it, as they need the pointer to this box.
    qwx::CheckBox* const appliesLimits = addCheck("applyLimits", values.appliesLimits);
    addCheck("wraparound", values.wrapsAround, appliesLimits);
    addNumber("minValue", values.minimum, appliesLimits);
    addNumber("maxValue", values.maximum, appliesLimits);
    addCheck("useInitialValueAtStartup", values.startsWithInitialValue);
    finish(true);
}

ChannelEditorPageDistanceCountdown::ChannelEditorPageDistanceCountdown(wxWindow* parent)
    : ChannelEditorPageCounter(parent, "ChannelEditorPageDistanceCountdown",
                               "Configure distance countdown channel: %0", Holder::Channel) {
    const DistanceCountdownSensorProperties values;
    addNumber("initialValue", values.initialValue);
    addNumber("resolution", values.resolution);
    addResetValue(values.resetValue.value());
    finish(true);
    tellInput();
}

ChannelEditorPageDistanceTrip::ChannelEditorPageDistanceTrip(wxWindow* parent)
    : ChannelEditorPageCounter(parent, "ChannelEditorPageDistanceTrip", "Configure distance trip channel: %0",
                               Holder::Channel) {
    const DistanceTripSensorProperties values;
    addNumber("resolution", values.resolution);
    addResetValue(values.resetValue.value());
    finish(true);
    tellInput();
}

ChannelEditorPageFuel::ChannelEditorPageFuel(wxWindow* parent)
    : ChannelEditorPageCounter(parent, "ChannelEditorPageFuel", "Configure fuel channel: %0",
                               Holder::Sensor) {
    const FuelSensorProperties values;
    // `wxRB_GROUP` starts a group that the next button joins, so selecting one of them clears the
    // other.
    auto* const level = controls.make<qwx::RadioButton>("fuelLevel", quor::String(), wxRB_GROUP);
    auto* const used = controls.make<qwx::RadioButton>("fuelUsed");
    rows.add(level).add(used);
    for (const qwx::RadioButton* const button : {level, used})
        button->clicked.connect(this, [this] { apply(); });
    auto isDecreasing = values.isDecreasing;
    // Two buttons show one flag: true selects `level`, false selects `used`. Storing reads `level`
    // alone, as the other button is its opposite.
    settings.push_back(
        {[=](const SetupItem& item) { (storedOrUsual(isDecreasing, item) ? level : used)->SetValue(true); },
         [=](SetupItem& item) mutable { isDecreasing.set(item, level->GetValue()); }});
    addResetValue(values.resetValue.value());
    finish(false);
    tellInput();
}
