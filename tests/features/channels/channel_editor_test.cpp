/*
 * Tests the channel editor in three layers. ChannelStates checks without a window which parts
 * ChannelEditorState shows or unlocks for a channel. ChannelEditors drives a real editor, and
 * later whole tabs and dialogs, by clicks and keys and then compares the setup with the controls.
 * Many tests wrap an action in isOneUndoStep() or changesNothing(), since an edit should be undone
 * at once and merely showing a channel must not write. Message boxes and modal dialogs are
 * answered by a handler that is set before the action that opens them.
 */
#include "features/channels/channel_editor_fixture.h"

#include "features/channels/editor/channel_audit_dialog.h"
#include "features/channels/editor/channel_audit_graph.h"
#include "features/channels/editor/channel_sensor_type_selector.h"
#include "features/channels/editor/channels_tab.h"
#include "features/logic/add_channel_dialog.h"
#include "features/logic/logic_editor.h"
#include "framework/base/exception.h"
#include "maths/unit_selector.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_scaling.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/maths_channel.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/item_references.h"
#include "setup/model/run_as_step.h"
#include "setup/model/unit_preferences.h"
#include "setup/pickers/channel_filter_list_picker.h"
#include "setup/pickers/channel_picker.h"
#include "setup/pickers/channel_scaling_picker.h"
#include "setup/pickers/channel_selection_dialog.h"
#include "setup/sensors/sensor_items.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/desktop/clipboard_text.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/inputs/radio_button.h"
#include "widgets/inputs/rich_text_edit.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/app.h"

using quor::units::UnitID;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// Collects the labels depth first in the order of the child windows, so a test can also compare
// their order. IsShown() looks at the button's own flag only, not at whether a parent is hidden.
std::vector<std::string> offeredKinds(wxWindow& editor) {
    std::vector<std::string> labels;
    const std::function<void(wxWindow&)> collect = [&](wxWindow& parent) {
        for (wxWindow* const child : parent.GetChildren()) {
            if (child->IsShown() && quor::helpIdOf(*child).starts_with("ChannelType/"))
                labels.push_back(child->GetLabel().utf8_string());
            collect(*child);
        }
    };
    collect(editor);
    return labels;
}

// Returns the first visible radio button that is checked, or null if there is none.
const wxWindow* markedKind(const wxWindow& parent) {
    for (const wxWindow* const child : parent.GetChildren()) {
        const auto* const button = dynamic_cast<const qwx::RadioButton*>(child);
        if (button && button->IsShown() && button->GetValue()) return button;
        if (const wxWindow* const found = markedKind(*child)) return found;
    }
    return nullptr;
}

void feedByCan(NewSetup& open, UnifiedChannel& channel) {
    open.channels.setPrimarySource(channel, channelOfItem(addCanSource(*open.setup, "Frame", 0)));
}

class ChannelEditors : public ChannelEditorFixture {
  protected:
    ~ChannelEditors() override { qwx::App::useTheme(qwx::ThemeMode::Native); }

    // Oil takes over the conversion of Volts, so afterwards both refer to one sensor item.
    void share() {
        shareConversion(oil, volts);
        settle();
    }
};

class ChannelStates : public testing::Test, protected NewSetup {
  protected:
    UnifiedChannel& oil = add(ChannelKind::Scalar, "Oil");
};

/// Returns a letter for each flag that is set.
std::string lettersOf(const ChannelEditorState& state) {
    std::string letters;
    // The order of this table fixes the order of the letters, and the expected strings in the
    // tests have to follow it.
    const std::pair<bool, char> all[] = {{state.isNameEditable, 'n'},
                                         {state.showsInput, 'i'},
                                         {state.isInputEditable, 'I'},
                                         {state.showsUnits, 'u'},
                                         {state.areOutputUnitsEditable, 'O'},
                                         {state.areInputUnitsEditable, 'U'},
                                         {state.showsConversion, 'c'},
                                         {state.isKindChangeable, 'K'},
                                         {state.hasPage, 'p'},
                                         {state.isLocked(), 'L'}};
    for (const auto& [isSet, letter] : all)
        if (isSet) letters += letter;
    return letters;
}

} // namespace

TEST_F(ChannelStates, FollowTheKindAndWhetherTheChannelIsPredefined) {
    using enum ScalingKind;
    EXPECT_EQ(lettersOf({}), "i");
    // Each row has the letters for an ordinary channel and for a predefined one. A predefined
    // Linear channel goes from "niIuOUcKp" to "iIup": it keeps its input, units and page but loses
    // the name, both unit choices, the conversion and the change of kind. Maths, Eta and Fuel keep
    // the 'c' even when predefined.
    const std::tuple<ScalingKind, const char*, const char*> cases[] = {
        {Linear, "niIuOUcKp", "iIup"}, {Text, "niIcKp", "iIp"},    {Maths, "niuOcKp", "iIucp"},
        {Eta, "niIcKp", "iIcp"},       {Toggle, "nuOUcKp", "up"},  {OnChange, "nuOUcKp", "up"},
        {Fuel, "niIuOUcKp", "iIucp"},  {Case, "niIuOUcKp", "iIup"}};
    for (const auto& [kind, own, predefined] : cases) {
        convertChannel(oil, kind);
        EXPECT_EQ(lettersOf(ChannelEditorState(oil)), own) << scalingKindName(kind);
        SetupUndoScope scope(*setup, "Predefine");
        oil.item()->insertValueT<uint8_t>(VID_PREDEFINED, 1);
        EXPECT_EQ(lettersOf(ChannelEditorState(oil)), predefined) << scalingKindName(kind);
        // An explicit zero for the hidden flag of the sensor shows the conversion even on a
        // predefined channel.
        oil.sensorItem()->insertValueT<uint8_t>(VID_HIDDEN, 0);
        EXPECT_TRUE(ChannelEditorState(oil).showsConversion);
        // Takes back the predefined flag, so that the next kind starts from an ordinary channel
        // again.
        scope.cancel();
    }
}

TEST_F(ChannelStates, HaveNoPageForSensorsThatNoneCanEdit) {
    // This sensor type counts as Text but has no page, so the kind alone doesn't tell whether
    // there is something to edit.
    oil.changeSensorType(TID_FUNCTION_STRING);
    EXPECT_EQ(ChannelEditorState(oil).kind, ScalingKind::Text);
    EXPECT_FALSE(ChannelEditorState(oil).hasPage);

    oil.changeSensorType(TID_SCALAR);
    const SetupUndoScope scope(*setup, "Damage");
    // Without its sensor item, the channel must still give a usable state: the kind falls back to
    // Linear, and no page is offered.
    oil.sensorItem()->remove();
    EXPECT_EQ(ChannelEditorState(oil).kind, ScalingKind::Linear);
    EXPECT_FALSE(ChannelEditorState(oil).hasPage);
}

TEST_F(ChannelStates, DoNotLockKindsOfWhichTheSetupHasOneSensor) {
    // Another channel already has this kind when Oil gets it, and Oil must stay unlocked all the
    // same.
    convertChannel(add(ChannelKind::Scalar, "Other"), ScalingKind::Case);
    convertChannel(oil, ScalingKind::Case);
    EXPECT_FALSE(ChannelEditorState(oil).isLocked());
}

TEST_F(ChannelStates, StartWithTheValuesOfTheirKind) {
    UnifiedChannel& input = add(ChannelKind::Scalar, "Input");
    channels.setPrimarySource(oil, &input);
    convertChannel(oil, ScalingKind::OnChange);
    const auto holders = onChangeTimeHolders(*oil.item());
    ASSERT_EQ(holders.size(), 3U);
    for (const auto& item : holders) {
        EXPECT_EQ(item->getValueTP<uint16_t>(VID_MILLISECS), 3000);
        EXPECT_EQ(item->getValueTP<uint16_t>(VID_TIME_DELAY_MS), 2000);
        // The comparison yields 1 for the last holder and 0 for the other two, so only the last
        // one has the opposite direction.
        EXPECT_EQ(item->getValueTP<uint8_t>(VID_DIRECTION), item == holders.back());
    }
    EXPECT_EQ(oil.member(UnifiedChannel::Member::Revert)->source(), input.setupChannel());

    convertChannel(oil, ScalingKind::EcuText);
    // This kind drops the input that the channel had until now.
    EXPECT_EQ(oil.source(), nullptr);
    EXPECT_EQ(oil.sensorItem()->getValueTP<uint16_t>(VID_COUNT), 8);
}

TEST_F(ChannelEditors, ShowEveryChannelOfEveryDisplayWithoutAChange) {
    for (const uint16_t type : selectableDisplayTypes()) {
        NewSetup other(type);
        editor->setSetup(other.setup);
        EXPECT_TRUE(changesNothing(*other.setup, [&] {
            for (const auto& channel : other.channels.rows()) editor->setChannel(channel.get());
            // Settling inside the check also catches changes that the editor would make only after
            // pending events have run.
            settle();
        })) << type;
        // The editor must let go of this setup before the setup is destroyed at the end of the
        // round.
        editor->setSetup(nullptr);
    }
}

TEST_F(ChannelEditors, ShowTheChosenKindInASmallWindow) {
    frame->SetSize(700, 400);
    UnifiedChannel& first = add(ChannelKind::FunctionTable, "First");
    UnifiedChannel& last = add(ChannelKind::Scalar, "Last");
    convertChannel(last, ScalingKind::Toggle);
    // Going to the last channel and back to the first makes the list of kinds scroll in both
    // directions.
    for (UnifiedChannel* const channel : {&first, &last, &first}) {
        editor->setChannel(channel);
        settle();
        const wxWindow* const marked = markedKind(*editor);
        ASSERT_TRUE(marked);
        // The button and the column around it have different origins, so they are compared in
        // screen coordinates.
        const wxRect column = marked->GetParent()->GetParent()->GetScreenRect();
        EXPECT_TRUE(column.Contains(marked->GetScreenRect())) << marked->GetLabel();
    }
}

TEST_F(ChannelEditors, KeepTheTextsOfAKindWithoutAPage) {
    oil.changeSensorType(TID_FUNCTION_STRING);
    EXPECT_TRUE(changesNothing(*setup, [&] {
        // Leaving Oil and coming back must not write anything, although no page can show its
        // texts.
        editor->setChannel(&volts);
        editor->setChannel(&oil);
        settle();
    }));
    EXPECT_EQ(editor->currentPage(), nullptr);
}

TEST_F(ChannelEditors, WalkThroughAllKindsInOneStepEach) {
    // Kept across all display types, so each kind is tried on the first display that offers it.
    std::set<ScalingKind> visited;
    for (const uint16_t type : selectableDisplayTypes()) {
        NewSetup other(type);
        UnifiedChannel& channel = other.add(ChannelKind::Scalar, "Boost");
        feedByCan(other, channel);
        editor->setSetup(other.setup);
        editor->setChannel(&channel);
        settle();
        replaceText(control("scalar"), "2.5");
        for (const ConversionChoice& choice : conversionChoices()) {
            auto& button = control(std::string(choice.helpKey).substr(std::strlen("ChannelType/")));
            // The order of these conditions matters. A hidden button is skipped before its kind is
            // inserted, so the kind can still be tried on a later display. Linear is left out
            // because the channel starts with it, and it is clicked after the loop.
            if (choice.kind == ScalingKind::Linear || !button.IsShown() ||
                !visited.insert(choice.kind).second)
                continue;
            const wxPoint place = button.GetScreenPosition();
            EXPECT_TRUE(isOneUndoStep(*other.setup, [&] {
                click(button);
                settle();
            })) << choice.helpKey;
            settle();
            // The button must not move when its click rebuilds the page.
            EXPECT_EQ(button.GetScreenPosition(), place) << "a second click would choose another kind";
            EXPECT_EQ(scalingKindOfChannel(*channel.item()), choice.kind) << choice.helpKey;
            EXPECT_TRUE(editor->currentPage() && editor->currentPage()->channel() == &channel)
                << choice.helpKey;
        }
        click(control("linear"));
        settle();
        // The factor typed before the walk must return with Linear, and the CAN source must have
        // survived the kinds in between.
        EXPECT_EQ(control<qwx::TextEdit>("scalar").text(), "2.5");
        EXPECT_EQ(channel.source()->name(), "Frame");
        editor->setSetup(nullptr);
    }
    EXPECT_EQ(visited.size(), conversionChoices().size() - 2); // all but the first one and the empty library
}

TEST_F(ChannelEditors, RenameAndShowTheOldNameAfterARefusal) {
    auto& name = control<qwx::TextEdit>("channelName");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { replaceText(name, "Water"); }));
    EXPECT_EQ(oil.name(), "Water");
    // The field still has the focus after the rename, so this types into it. The name belongs to
    // another channel and is refused when the field is validated.
    typeOver("Volts");
    confirmNextMessage(message);
    EXPECT_TRUE(changesNothing(*setup, [&] { name.Validate(); }));
    EXPECT_EQ(name.text(), "Water");

    // After a message box, the focus returns a little later.
    EXPECT_TRUE(runUntil([&] { return frame->IsActive() && name.HasFocus(); }));
    type("x");
    // A change elsewhere in the setup refreshes the editor, which must not overwrite text that the
    // user is still typing.
    add(ChannelKind::Scalar, "Other");
    settle();
    EXPECT_THAT(name.text().toUtf8(), HasSubstr("x"));
    press(WXK_ESCAPE);

    editor->setChannels({&oil, &volts});
    EXPECT_EQ(name.text(), "{Multiple}");
    EXPECT_FALSE(name.IsEnabled());
    EXPECT_FALSE(control("shareFrom").IsShown());
}

TEST_F(ChannelEditors, RefuseACircularInput) {
    editor->setChannel(&volts);
    auto& input = control<ChannelPicker>("primaryInput");
    confirmNextMessage(message);
    // Oil already reads Volts, so Volts can't read Oil. The picker must return to its former empty
    // state after the message.
    EXPECT_TRUE(changesNothing(*setup, [&] { input.setChannel(&oil); }));
    EXPECT_THAT(message, HasSubstr("circular reference"));
    EXPECT_EQ(input.channel(), nullptr);
}

TEST_F(ChannelEditors, LetGoOfARemovedChannelAndOfARemovedInput) {
    EXPECT_TRUE(isOneUndoStep(*setup, [&] {
        volts.remove();
        settle();
    }));
    undo();
    EXPECT_EQ(control<ChannelPicker>("primaryInput").text(), "Volts");
    // The refresh after an undo must not write to the setup, because a new command would discard
    // the steps that can be redone.
    EXPECT_TRUE(history.canRedo());
    // The page is remembered before the removal, to check that it lets go of the channel as well
    // as the editor does.
    const ChannelEditorPage* const page = editor->currentPage();
    oil.remove();
    settle();
    EXPECT_EQ(editor->channel(), nullptr);
    EXPECT_EQ(page->channel(), nullptr);
}

TEST_F(ChannelEditors, ShowTheInputThatTheyFilter) {
    UnifiedChannel& amps = add(ChannelKind::Scalar, "Amps");
    convertTo(ScalingKind::Maths);
    // The script names $2 before $1, so the test sees whether the picker and the label agree on
    // which input is meant.
    MathsChannel(*oil.item()).setInput("$2 - $1", 0, volts.item());
    MathsChannel(*oil.item()).setInput("$2 - $1", 1, amps.item());
    settle();
    EXPECT_EQ(control<ChannelPicker>("primaryInput").text(), "Volts");
    auto& filtered = control<qwx::Label>("filteredInput");
    EXPECT_TRUE(filtered.IsShown());
    EXPECT_EQ(filtered.GetLabel(), L"Only for Volts");
    click(*control<ChannelFilterListPicker>("filterPicker").button);
    EXPECT_TRUE(runUntil([] { return wxWindow::FindWindowByLabel(L"Input Filter: Volts") != nullptr; }));
    press(WXK_ESCAPE);

    convertTo(ScalingKind::Linear);
    EXPECT_FALSE(filtered.IsShown());
    convertTo(ScalingKind::Maths);
    EXPECT_TRUE(filtered.IsShown());
    // A script that reads the same input twice has only one input, so the label that tells which
    // one is filtered isn't needed.
    MathsChannel(*oil.item()).apply("$1 * $1");
    settle();
    EXPECT_FALSE(filtered.IsShown());
}

TEST_F(ChannelEditors, KeepTheFilterWhateverTheConversionIs) {
    const auto filters = [this] { return control<ChannelFilterListPicker>("filterPicker").text(); };
    runAsStep(*setup, "Filter", [&] { InputModifierChain(oil.item(), RID_INPUT).addFilter(); });
    settle();
    const quor::String shown = filters();
    ASSERT_FALSE(shown.empty());
    for (const ConversionChoice& choice : conversionChoices()) {
        // ECU Text is left out because a channel of this kind loses its source, as ChannelStates
        // checks.
        if (!choice.isAvailableOn(setup->getDisplayType()) || choice.kind == ScalingKind::EcuText) continue;
        convertTo(choice.kind);
        EXPECT_EQ(filters(), shown) << choice.helpKey;
    }
}

/// The filters of a script's inputs stay with the inputs, in whichever order the script reads them.
TEST_F(ChannelEditors, KeepTheFiltersOfAScriptThroughOtherConversions) {
    UnifiedChannel& amps = add(ChannelKind::Scalar, "Amps");
    for (const char* const script : {"$1 / ($1 + $2)", "$2 / $1"}) {
        convertTo(ScalingKind::Maths);
        MathsChannel(*oil.item()).setInput(script, 0, volts.item());
        MathsChannel(*oil.item()).setInput(script, 1, amps.item());
        runAsStep(*setup, "Filter", [&] { MathsChannel(*oil.item()).firstInput().addFilter(); });
        // Lists the inputs in the order of their reference numbers with a star after each filtered
        // one, such as "Volts* Amps ". One comparison thus covers the order, the sources and the
        // filters.
        const auto inputs = [this] {
            std::string names;
            for (const uint16_t number : getReferenceNumbers(*oil.item()))
                if (const InputModifierChain input(oil.item(), number); isInputNumber(number))
                    names += input.source()->getUtf8String(VID_NAME) + (input.filters().empty() ? " " : "* ");
            return names;
        };
        const std::string before = inputs();
        convertTo(ScalingKind::Linear);
        convertTo(ScalingKind::Maths);
        EXPECT_EQ(inputs(), before) << script;
        // Resets the chain of the first input, so that the filter of this script doesn't count for
        // the next one.
        runAsStep(*setup, "Clear", [&] { MathsChannel(*oil.item()).firstInput().clear(); });
    }
}

TEST_F(ChannelEditors, HaveRoomForTheNamesOfUnits) {
    oil.setSensorUnits(UnitID::fromText("angular_speed:rpm"));
    settle();
    const qwx::TextEdit& edit = *control<qtr::UnitSelector>("baseUnits").edit;
    EXPECT_EQ(edit.text(), "Revolutions / Minute [rpm]");
    constexpr int margins = 16;
    // The longest text must fit with its margins, or the end of the unit name would be cut off.
    EXPECT_GE(edit.GetSize().x, edit.GetTextExtent(edit.GetValue()).x + margins);
}

TEST_F(ChannelEditors, EditUnits) {
    const UnitID bar = UnitID::fromText("pressure:bar");
    const UnitID psi = UnitID::fromText("pressure:psi");
    volts.setSensorUnits(bar);
    volts.setUnitsMode(ChannelUnitsMode::PassThrough);
    settle();
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(control("cloneInputUnitsButton")); }));
    EXPECT_EQ(lastStep(history), "Clone input units on \"Oil\"");
    EXPECT_EQ(oil.inputUnits(), bar);
    settle();
    EXPECT_TRUE(control("unitPreferencesButton").IsShown());
    // The warning is shown exactly when the unit preferences are not applied automatically.
    EXPECT_NE(control("unitsWarning").IsShown(), setup->part<UnitPreferences>().isAutoApplied());

    EXPECT_TRUE(isOneUndoStep(*setup, [&] { control<qtr::UnitSelector>("units").setUnit(psi); }));
    settle();
    EXPECT_EQ(oil.displayUnits(), psi);
    EXPECT_EQ(editor->channel(), &oil);
    EXPECT_FALSE(control("unitPreferencesButton").IsShown());

    // Without units on the input, there is nothing to convert from. The channel then has no
    // display units, but the selector must keep the psi that the user chose.
    oil.setInputUnits({});
    volts.setSensorUnits({});
    settle();
    EXPECT_EQ(oil.displayUnits(), UnitID());
    EXPECT_EQ(control<qtr::UnitSelector>("units").unit(), psi) << "the choice waits for Output Units";
    convertTo(ScalingKind::Text);
    EXPECT_FALSE(control("units").IsShown());
}

TEST_F(ChannelEditors, LockASharedConversionUntilTheUserAsks) {
    // The handler must be set first, as the button below opens a modal dialog and returns only
    // after it has closed.
    inNextDialog([this](wxDialog& window) {
        auto& dialog = dynamic_cast<ChannelSelectionDialog&>(window);
        dialog.selectChannel(&oil);
        // A channel can't share with itself, so selecting Oil must select nothing.
        EXPECT_EQ(dialog.selectedChannel(), nullptr);
        dialog.selectChannel(&volts);
        dialog.accept();
    });
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { control<qwx::Button>("shareFrom").press(); }));
    settle();
    EXPECT_EQ(control<qwx::RichTextEdit>("infoText").text(), "Conversion shared with:\nVolts");
    EXPECT_FALSE(control("scalar").IsEnabled());
    EXPECT_FALSE(control("baseUnits").IsEnabled());
    keepPicture(*editor, "channel_editor_shared");

    click(control("editShared"));
    // Once the user has asked to edit, the new factor goes into the common sensor, which is why
    // Volts changes too.
    replaceText(control("scalar"), "7");
    EXPECT_EQ(getSensorMultiplier(*volts.sensorItem()), 7);
    editor->setChannel(&volts);
    // The permission to edit doesn't follow to another channel, so Volts starts locked although
    // Oil was unlocked.
    EXPECT_FALSE(control("scalar").IsEnabled());
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(control("unshare")); }));
    settle();
    EXPECT_NE(volts.sensorItem(), oil.sensorItem());
    EXPECT_TRUE(control("scalar").IsEnabled());
}

TEST_F(ChannelEditors, LockSharedFuelCounters) {
    convertTo(ScalingKind::Fuel);
    EXPECT_TRUE(control("fuelUsed").IsEnabled());
    shareConversion(volts, oil);
    settle();
    // Goes through an empty selection first, so that the lock has to be worked out anew for Volts.
    editor->setChannels({});
    editor->setChannel(&volts);
    EXPECT_FALSE(control("fuelUsed").IsEnabled());
}

TEST_F(ChannelEditors, EndTheSharingWithOtherUnits) {
    share();
    click(control("editShared"));
    // A change of factor would apply to both channels, but other base units give Oil a sensor of
    // its own.
    EXPECT_TRUE(isOneUndoStep(
        *setup, [&] { control<qtr::UnitSelector>("baseUnits").setUnit(UnitID::fromText("pressure:psi")); }));
    EXPECT_NE(volts.sensorItem(), oil.sensorItem());
}

// The import of a CAN database makes many channels with the factor 1.
TEST_F(ChannelEditors, ScaleOneOfTheChannelsThatNobodyHasScaled) {
    runAsStep(*setup, "Import", [&] {
        // Both channels refer to one common sensor with the factor 1, the same structure as a
        // shared conversion, but here nobody has chosen to share.
        const SetupItemAdaptor common = ensureIdentityScalar(setup->getInfoItem().get());
        for (UnifiedChannel* const channel : {&oil, &volts})
            channel->item()->setReference(RID_SENSOR, setup->getItemOfHandle(common.storeItem()));
    });
    settle();
    // There is no sharing that the user could end, so the button stays disabled.
    EXPECT_FALSE(control("unshare").IsEnabled());
    // The edit needs no unlocking and gives Oil its own sensor in the same step. Volts keeps the
    // factor 1.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { replaceText(control("scalar"), "7"); }));
    EXPECT_EQ(getSensorMultiplier(*oil.sensorItem()), 7);
    EXPECT_EQ(getSensorMultiplier(*volts.sensorItem()), 1);

    undo();
    // After the undo, both channels refer to the common sensor again. Sharing them on purpose is
    // still a change, whereas sharing them a second time is not.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { shareConversion(oil, volts); }));
    settle();
    EXPECT_TRUE(changesNothing(*setup, [&] { shareConversion(oil, volts); }));
    click(control("editShared"));
    replaceText(control("scalar"), "7");
    EXPECT_EQ(getSensorMultiplier(*volts.sensorItem()), 7) << "the channels share it on purpose";
}

TEST_F(ChannelEditors, NeverEditWhatAPredefinedChannelShares) {
    share();
    // Volts is the predefined one, but the lock must also hold for Oil, because an edit there
    // would change the sensor of both.
    runAsStep(*setup, "Predefine", [&] { volts.item()->insertValueT<uint8_t>(VID_PREDEFINED, 1); });
    settle();
    confirmNextMessage(message);
    control<qwx::Button>("editShared").press();
    EXPECT_THAT(message, HasSubstr("Cannot edit conversion that is shared with a predefined channel."));
    EXPECT_FALSE(control("scalar").IsEnabled());
}

TEST_F(ChannelEditors, CopyAndPasteSensors) {
    convertTo(ScalingKind::Function);
    editor->copySensor();
    editor->setChannel(&volts);
    // With false, the paste of a Function sensor onto this channel is refused by an exception. The
    // editor's own command accepts it and changes the kind.
    EXPECT_THROW(pasteConversion(volts, false), quor::Exception);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { editor->pasteSensor(); }));
    EXPECT_EQ(volts.sensorItem()->getTid(), TID_FUNCTION);

    // Text that can't be read as a sensor must lead to a message and leave the setup alone.
    qwx::setClipboardText("<no");
    confirmNextMessage(message);
    EXPECT_TRUE(changesNothing(*setup, [&] { editor->pasteSensor(); }));
    EXPECT_THAT(message, HasSubstr("Clipboard does not appear to contain valid sensor data."));
}

TEST_F(ChannelEditors, TakeAConversionForAnInputInOtherUnits) {
    const UnitID volt = UnitID::fromText("voltage:V");
    UnifiedChannel& millivolts = add(ChannelKind::Scalar, "Millivolts");
    for (const auto& [source, units] :
         {std::pair(&volts, "voltage:V"), std::pair(&millivolts, "voltage:mV")}) {
        source->setSensorUnits(UnitID::fromText(units));
        source->setUnitsMode(ChannelUnitsMode::PassThrough);
    }
    settle();
    replaceText(control("scalar"), "2.5");
    editor->copySensor();
    // Covers both ways to take over the conversion, a paste and a share, each for an input in
    // volts and for one in millivolts.
    const struct {
        UnifiedChannel& source;
        bool isPasted;
    } cases[] = {{volts, true}, {millivolts, true}, {volts, false}, {millivolts, false}};
    for (const auto& [source, isPasted] : cases) {
        UnifiedChannel& fuel = add(ChannelKind::Scalar, "Fuel");
        fuel.setSource(RID_INPUT, &source);
        EXPECT_TRUE(isOneUndoStep(*setup, [&, isPasted = isPasted] {
            isPasted ? pasteConversion(fuel, true) : shareConversion(fuel, oil);
        }));
        EXPECT_EQ(fuel.inputUnits(), volt) << source.name() << isPasted;
        const auto stage = InputModifierChain(fuel.item(), RID_INPUT).conversionStage();
        // The factor 2.5 applies to volts. An input in millivolts therefore needs a stage that
        // turns 2000 mV into 2 V before the factor, while an input in volts must not get one.
        EXPECT_EQ(bool(stage), &source == &millivolts);
        EXPECT_EQ(getSensorMultiplier(*fuel.sensorItem()), 2.5);
        fuel.remove();
    }
}

TEST_F(ChannelEditors, KeepTheUnitsWhenACopyHasNone) {
    const UnitID bar = UnitID::fromText("pressure:bar");
    volts.setSensorUnits(UnitID::fromText("voltage:V"));
    replaceText(control("scalar"), "2.5");
    oil.setSensorUnits(bar);
    // Setting the units and clearing them again leaves a sensor without units, and this sensor is
    // copied.
    oil.setSensorUnits({});
    editor->copySensor();
    UnifiedChannel& fuel = add(ChannelKind::Scalar, "Fuel");
    fuel.setSource(RID_INPUT, &volts);
    fuel.setSensorUnits(bar);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { pasteConversion(fuel, true); }));
    // The copy brings no units, so the paste must not clear those that the target already has.
    EXPECT_EQ(fuel.sensorUnits(), bar);
}

TEST_F(ChannelEditors, OfferFiveKindsForASignalInOneWindow) {
    plugInChannelWindows();
    EXPECT_THAT(offeredKinds(*editor), testing::Not(testing::Contains("Sensor Library")));
    // Removes the fixture's editor, so that the search below can only find the one that the picker
    // opens. Until the member is set again, control() must not be called.
    editor->Destroy();
    feedByCan(*this, oil);
    auto* const picker = new ChannelScalingPicker(frame, &oil, "CAN Signal Conversion");
    EXPECT_EQ(picker->text(), "Linear (Y=mX+b)");
    const size_t windows = wxTopLevelWindows.size();
    picker->button->press();
    // A second press must use the window that is already open, so the number of top level windows
    // grows by one only.
    picker->button->press();
    settle();
    ASSERT_EQ(wxTopLevelWindows.size(), windows + 1);
    editor = findIn<ChannelEditor>(*frame);
    EXPECT_THAT(offeredKinds(*editor),
                ElementsAre("Function", "Linear (Y=mX+b)", "Text", "Bitmask", "ECU Text"));
    click(control("nonlinear"));
    settle();
    // The picker has to follow a change that is made in the separate editor window.
    EXPECT_EQ(picker->text(), "Function");
    keepPicture(*editor, "channel_editor_signal");
    EXPECT_EQ(ChannelScalingPicker::conversionText(nullptr), "None");
}

TEST_F(ChannelEditors, FollowTheListAndTheAuditOfTheirTab) {
    editor->Destroy();
    auto* const tab = new ChannelsTab(frame);
    tab->setSetup(setup);
    // The tab has its own editor, and the helpers of the fixture work on whichever one this member
    // points to.
    editor = tab->editor;
    settle();
    EXPECT_TRUE(tab->showNode(oil.item()));
    EXPECT_EQ(editor->channel(), &oil);

    control<qwx::Button>("auditButton").press();
    auto* const audit = findIn<ChannelAuditDialog>(*editor);
    auto& graph = *findIn<ChannelAuditGraph>(*audit);
    settle();
    EXPECT_EQ(audit->GetTitle(), L"Channel Audit \u2013 Oil");
    // Box 0 is the only input, Volts. A double click on it moves the audit there, and the list and
    // the editor must follow.
    const wxRect input = graph.toWindow(graph.layout().boxes[0].area);
    doubleClick(graph, input.GetPosition() + input.GetSize() / 2);
    EXPECT_EQ(audit->GetTitle(), L"Channel Audit \u2013 Volts");
    EXPECT_EQ(tab->channelList->selectedChannel(), &volts);
    EXPECT_EQ(editor->channel(), &volts);

    tab->setSetup(nullptr);
    // Without a setup there is no channel left to audit, so the tab must also end the open dialog.
    EXPECT_TRUE(audit->hasEnded());
}

TEST_F(ChannelEditors, ShowAllChannelsThatTheirTabSelects) {
    editor->Destroy();
    auto* const tab = new ChannelsTab(frame);
    tab->setSetup(setup);
    editor = tab->editor;
    settle();
    const ChannelListPanel& list = *tab->channelList;
    // Whether everything can be selected depends on the focus, which is why the grid gets it
    // first.
    list.channelGrid().SetFocus();
    ASSERT_TRUE(tab->canSelectAll());
    tab->selectAll();
    // Volts was added before Oil, so the expected order is that of the list and not that of
    // creation.
    EXPECT_THAT(list.selectedChannels(), ElementsAre(&oil, &volts));
    tab->selectNone();
    EXPECT_TRUE(list.selectedChannels().empty());

    typeOver(*findIn<qwx::TextEdit>(list), "Oil");
    EXPECT_FALSE(tab->canSelectAll()) << "the text field has the focus";
    // The list applies the filter text with a delay, so the test waits for the single row.
    // Selecting all must then leave out the hidden Volts.
    EXPECT_TRUE(runUntil([&] { return list.channelGrid().rowCount() == 1; }));
    list.channelGrid().SetFocus();
    tab->selectAll();
    EXPECT_EQ(list.selectedChannel(), &oil);

    EXPECT_TRUE(tab->canDelete());
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { EXPECT_TRUE(tab->deleteSelection()); }));
    EXPECT_FALSE(setup->findChannelItem("Oil"));
    EXPECT_FALSE(tab->canDelete());
}

/// The window is as low as on a laptop with tool windows pinned below the page.
TEST_F(ChannelEditors, ScrollAsAWholeInALowWindow) {
    editor->Destroy();
    convertTo(ScalingKind::Function);
    frame->SetClientSize(1100, 300);
    auto* const tab = new ChannelsTab(frame);
    tab->setSetup(setup);
    editor = tab->editor;
    settle();
    ASSERT_TRUE(tab->showNode(oil.item()));
    settle();
    // The grid must not fit at first, or the check after the focus change would prove nothing
    // about scrolling.
    EXPECT_FALSE(frame->GetScreenRect().Contains(grid().GetScreenRect()));
    grid().SetFocus();
    settle();
    EXPECT_TRUE(frame->GetScreenRect().Contains(grid().GetScreenRect()));
    // Scrolling must not be avoided by squeezing the grid: at least four rows stay visible.
    EXPECT_GE(grid().GetSize().y, 4 * grid().rowAxis().defaultItemSize());
    keepPicture(*frame, "channels_tab_low");
}

TEST_F(ChannelEditors, BeginWithALinearConversion) {
    editor->Destroy();
    auto* const tab = new ChannelsTab(frame);
    editor = tab->editor;
    for (const uint16_t type : {DISPLAY_WZN_700, DISPLAY_JW6}) {
        const NewSetup made(type);
        tab->setSetup(made.setup);
        settle();
        findByKey<qwx::Button>(*tab, "addButton")->press();
        const auto sensor = made.setup->findChannelItem("Channel 1")->getReference(RID_SENSOR);
        EXPECT_EQ(sensor->getTid(), TID_SCALAR);
        EXPECT_EQ(sensor->getValueTP<double>(VID_MULTIPLIER), 1);
        // The setup of this round ends with the loop body, so the tab has to let go of it here.
        tab->setSetup(nullptr);
    }
}

TEST_F(ChannelEditors, AddALogicChannelInOneStepOrNotAtAll) {
    // Makes two undo steps inside the dialog, which the tests below expect to vanish on cancel and
    // to merge on accept.
    const auto renameTwice = [this](wxDialog& dialog) {
        qwx::TextEdit& name = *findIn<LogicEditor>(dialog)->nameEdit;
        replaceText(name, "Hot");
        replaceText(name, "Cold");
    };
    inNextDialog([&](wxDialog& dialog) {
        renameTwice(dialog);
        press(WXK_ESCAPE);
        dynamic_cast<qwx::Dialog&>(dialog).cancel();
    });
    const uint64_t before = treeHash(*setup);
    EXPECT_EQ(AddChannelDialog::run(frame, *setup, ChannelKind::Logic), nullptr);
    // A cancelled dialog leaves the same tree and nothing to redo, so its steps can't come back
    // later.
    EXPECT_EQ(treeHash(*setup), before);
    EXPECT_FALSE(history.canRedo());

    inNextDialog([&](wxDialog& dialog) {
        renameTwice(dialog);
        // The focus leaves the text field, so that the keys reach the undo of the dialog and not
        // that of the field.
        dialog.FindWindow(wxID_OK)->SetFocus();
        // Four undos are more than the two renames. The surplus must not remove the new channel,
        // which still exists as "Logic 1".
        for (int times = 0; times < 4; ++times) press('Z', wxMOD_CONTROL);
        EXPECT_TRUE(channels.findByName("Logic 1"));
        // One redo brings back the first of the two names, so the finished step is called "Add
        // Channel Hot" and not after "Cold".
        press('Y', wxMOD_CONTROL);
        keepPicture(dialog, "add_channel_dialog");
        dynamic_cast<qwx::Dialog&>(dialog).accept();
    });
    EXPECT_TRUE(isOneUndoStep(
        *setup, [&] { EXPECT_TRUE(AddChannelDialog::run(frame, *setup, ChannelKind::Logic)); }));
    EXPECT_EQ(lastStep(history), "Add Channel Hot");
    EXPECT_THROW(AddChannelDialog::run(frame, *setup, ChannelKind::Scalar), quor::Exception);
}

TEST_F(ChannelEditors, AreShownInBothThemes) {
    oil.setSensorUnits(UnitID::fromText("pressure:bar"));
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        // The colours are registered after the change of theme and before the new editor is made,
        // so that its controls start with them.
        editor->Destroy();
        qwx::App::useTheme(mode);
        qwx::registerThemeColours();
        editor = new ChannelEditor(frame);
        editor->setSetup(setup);
        editor->setChannel(&oil);
        for (const ConversionChoice& choice : conversionChoices()) {
            if (!choice.isAvailableOn(setup->getDisplayType())) continue;
            convertTo(choice.kind);
            // The part after the slash names the picture, so the key "ChannelType/linear" gives
            // "channel_linear_dark" in the dark theme.
            const std::string kind = std::string(choice.helpKey).substr(std::strlen("ChannelType/"));
            keepPicture(*editor, "channel_" + kind + (mode == qwx::ThemeMode::Dark ? "_dark" : "_light"));
        }
    }
}
