/*
 * Drives a ChannelPicker with simulated clicks and keys and checks which channel it then holds and
 * what text it shows. The fixture joins a test window with a setup of two numeric channels, and
 * puts a plain text field below the picker so that the focus has somewhere else to go. Tests act,
 * call settle() where a result has to come through first, and then compare channel() and text().
 * Tests that run the selection dialog queue their steps with inNextDialog beforehand, because
 * runSelectionDialog() returns only after the dialog has ended.
 */
#include "setup/pickers/channel_picker.h"

#include <gmock/gmock.h>
#include <wx/dnd.h>
#include <wx/sizer.h>

#include "setup/channels/channel_setup.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/item_references.h"
#include "setup/pickers/channel_list_data.h"
#include "setup/pickers/channel_selection_dialog.h"
#include "setup/pickers/channel_windows.h"
#include "setup/pickers/input_channel_property.h"
#include "support/modal_dialog_test.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/graphics/text_scale.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/popups/transient_window.h"
#include "widgets/properties/properties.h"
#include "widgets/windows/typed_text.h"

using testing::ElementsAre;

namespace {

// The base classes are built before the fields, so the field initialisers can already use add(),
// channels and frame. The fields depend on their order too: the list comes after the channels, and
// the panel before the controls that it holds.
class ChannelPickers : public ModalDialogTest, protected ChannelSetup {
  protected:
    // The model is set while it holds just two channels. Tests that add more later rely on the
    // picker to find them through the same list.
    ChannelPickers() {
        column->Add(picker, 0, wxEXPAND);
        column->Add(other, 0, wxEXPAND);
        panel->SetSizer(column);
        picker->setModel(list);
        settle();
    }

    UnifiedChannel& rpm = add(ChannelKind::Scalar, "Engine RPM");
    UnifiedChannel& wheel = add(ChannelKind::Scalar, "Wheel Speed");
    const quor::RefCountedGuardedPtr<ChannelFilterModel> list =
        channels.getChannelFilterModel(ChannelFlag::Numeric);
    // Plain pointers suffice, since wxWidgets windows are deleted by their parent, and the panel
    // owns the sizer from SetSizer on.
    qwx::Panel* const panel = new qwx::Panel(frame);
    wxBoxSizer* const column = new wxBoxSizer(wxVERTICAL);
    ChannelPicker* const picker = new ChannelPicker(panel);
    qwx::TextEdit* const other = new qwx::TextEdit(panel);
};

TEST_F(ChannelPickers, TakeWhatTheUserChoosesAmongSuggestions) {
    click(*picker->edit);
    // Matches inside words and without regard to case: "el sp" is the middle of "Wheel Speed", and
    // "Engine RPM" does not contain it.
    type("el sp");
    press(WXK_RETURN);
    EXPECT_EQ(picker->channel(), &wheel);
    EXPECT_EQ(picker->text(), "Wheel Speed");

    // From here the text is compared with label() instead of a fixed name, as a display unit may
    // change the label. The focus leaves first, so that the picker is not being edited when it is
    // checked.
    wheel.overrideDisplayUnits(quor::units::UnitID::fromText("Speed.km/h"));
    other->SetFocus();
    settle();
    EXPECT_EQ(picker->text(), wheel.label());

    click(*picker->edit);
    // An emptied text is a choice of its own: Enter then takes the first suggestion, and the
    // picker lets go of wheel.
    press('A', wxMOD_CONTROL);
    press(WXK_DELETE); // the first suggestion is "no channel"
    press(WXK_RETURN);
    EXPECT_FALSE(picker->channel());

    // No click is needed, because Enter leaves the focus in the edit. A text that fits no channel
    // is dropped on leaving, and as the picker holds none, the text becomes empty.
    type("nonsense");
    other->SetFocus();
    settle();
    EXPECT_EQ(picker->text(), "");
}

// "Speed" is found in three names here, "Wheel Speed", "Speed" and "Speed 1 Raw", so the test
// fails if the choice goes by order or by the longest match.
TEST_F(ChannelPickers, PreferTheNameThatIsTypedWholeToLongerOnes) {
    UnifiedChannel& speed = add(ChannelKind::Scalar, "Speed");
    UnifiedChannel& raw = add(ChannelKind::Scalar, "Speed 1 Raw");
    speed.overrideDisplayUnits(quor::units::UnitID::fromText("Speed.km/h"));
    settle();
    click(*picker->edit);
    type("Speed");
    press(WXK_RETURN);
    EXPECT_EQ(picker->channel(), &speed);
    typeOver("Speed");
    // Typed behind the text that is there, which makes "Speed 1". That is no longer a whole name,
    // and only "Speed 1 Raw" contains it.
    type(" 1");
    press(WXK_RETURN);
    EXPECT_EQ(picker->channel(), &raw);
}

/// The names are like those from a CAN database.
TEST_F(ChannelPickers, TakeTheChannelThatTheTextFitsBest) {
    // Numbers up to 15 make names that contain each other: "oiltemp_1" is found in ENG_OilTemp_1
    // and in 10 to 15, so seven names compete for it.
    for (int number = 1; number <= 15; ++number) {
        UnifiedChannel& oil = add(ChannelKind::Scalar, ("ENG_OilTemp_" + std::to_string(number)).c_str());
        oil.overrideDisplayUnits(quor::units::UnitID::fromText("Temperature.C"));
    }
    // This name comes after the ENG names both in the order of adding and in the alphabet, so it
    // can win only by how well the text fits.
    add(ChannelKind::Scalar, "Temp_1 Max");
    settle();
    const struct {
        const char* typed;
        const char* taken;
    } cases[] = {
        {"oiltemp_1", "ENG_OilTemp_1"}, // ends with the text; longer names go on after it
        {"oiltemp", "ENG_OilTemp_1"},   // the first suggestion
        {"temp_1", "Temp_1 Max"},       // begins with the text; other names end with it
        {"eng_oiltemp_1", "ENG_OilTemp_1"}, {"temp_15", "ENG_OilTemp_15"},
    };
    for (const auto& [typed, taken] : cases) {
        for (const int key : {WXK_RETURN, WXK_TAB}) {
            SCOPED_TRACE(typed);
            // Without this a round could pass on the channel of the round before, since several
            // cases expect ENG_OilTemp_1.
            picker->clearChannel();
            click(*picker->edit);
            typeOver(typed);
            press(key);
            // Stops the test here on null, as the next line uses the pointer.
            ASSERT_TRUE(picker->channel());
            EXPECT_EQ(picker->channel()->name(), taken);
            settle();
            // Both keys take the same channel, but Enter stays in the field and Tab goes on to the
            // next one.
            EXPECT_EQ(picker->edit->HasFocus(), key == WXK_RETURN);
        }
    }
}

TEST_F(ChannelPickers, OpenTheirListWithArrows) {
    picker->setChannel(&rpm);
    click(*picker->edit);
    press(WXK_DOWN);
    press(WXK_RETURN); // the list opens at the present channel
    EXPECT_EQ(picker->channel(), &rpm);
    // The first arrow only opens the list at Engine RPM, whichever way it points. Down then moves
    // one entry on, to Wheel Speed; had Up moved as well, the two would not end there.
    press(WXK_UP);
    press(WXK_DOWN);
    press(WXK_RETURN);
    EXPECT_EQ(picker->channel(), &wheel);
    EXPECT_TRUE(picker->edit->HasFocus());
}

TEST_F(ChannelPickers, FollowTheNameOfTheirChannel) {
    picker->setChannel(&rpm);
    rpm.rename("Revs");
    settle();
    EXPECT_EQ(picker->text(), rpm.label());
    click(*picker->edit);
    type("el");
    rpm.rename("Engine");
    settle();
    // Neither "Revs" nor "Engine" contains "el", so finding it proves that the rename did not
    // overwrite the typing.
    EXPECT_THAT(picker->text().toUtf8(), testing::HasSubstr("el")) << "what the user types stays";
}

TEST_F(ChannelPickers, TakeNamesThatAreTypedWhole) {
    // Ways to leave without Enter. The first two take the focus away; with Validate() the test
    // does not move it, so the picker has to accept the text while it is still being edited.
    const std::function<void()> waysOut[] = {
        [this] { click(*other); },
        [this] { other->SetFocus(); },
        [this] { panel->Validate(); },
    };
    for (const auto& leave : waysOut) {
        for (const auto& [typed, taken] :
             {std::pair("wheel speed", &wheel), {"Engine RPM", &rpm}, {"Engine", &rpm}}) {
            click(*picker->edit);
            typeOver(typed);
            leave();
            settle();
            EXPECT_EQ(picker->channel(), taken) << typed;
            // After Validate() the focus may still be in the picker, so it is moved before the
            // text is compared with the label.
            other->SetFocus();
            EXPECT_EQ(picker->text(), taken->label());
        }
    }
    // The bare name is still enough once the channel has a display unit.
    wheel.overrideDisplayUnits(quor::units::UnitID::fromText("Speed.km/h"));
    click(*picker->edit);
    typeOver("wheel speed");
    click(*other);
    EXPECT_EQ(picker->channel(), &wheel);
    // Holds another channel before the next step, so that a refused "Wheel Speed" can be told from
    // an accepted one.
    picker->setChannel(&rpm);

    // An excluded channel is not taken even when its name is typed whole; the picker goes back to
    // what it held.
    picker->setExcludedChannel(&wheel);
    click(*picker->edit);
    typeOver("Wheel Speed");
    click(*other);
    EXPECT_EQ(picker->channel(), &rpm);
    click(*picker->edit);
    // Clearing the text and leaving takes "no channel", whereas a refused text keeps the old one.
    press('A', wxMOD_CONTROL);
    press(WXK_DELETE);
    click(*other);
    EXPECT_FALSE(picker->channel());
}

TEST_F(ChannelPickers, KeepTheBeginningOfANameForWhoTypesOn) {
    picker->setChannel(&rpm);
    click(*picker->edit);
    typeOver("wheel");
    // finishTyping() succeeds although "wheel" is not yet a whole name: the text and the
    // suggestions stay, and the channel is unchanged. Once " speed" completes the name, the same
    // call takes the channel.
    EXPECT_TRUE(qwx::finishTyping());
    settle();
    EXPECT_EQ(picker->channel(), &rpm);
    EXPECT_EQ(picker->text(), "wheel");
    const auto* const suggestions = findIn<qwx::TransientWindow>(*picker);
    EXPECT_TRUE(suggestions && suggestions->IsShown());
    type(" speed");
    EXPECT_TRUE(qwx::finishTyping());
    EXPECT_EQ(picker->channel(), &wheel);
}

// Unlike finishTyping(), endTyping() does not leave an unfinished text standing: it is replaced by
// what the picker holds. For several differing channels that is an empty text with the mark for
// multiple values.
TEST_F(ChannelPickers, ShowWhatTheyHoldOnceOtherTextsAreRefused) {
    picker->setChannel(&rpm);
    click(*picker->edit);
    typeOver("nonsense");
    EXPECT_TRUE(qwx::endTyping());
    EXPECT_EQ(picker->text(), "Engine RPM");

    picker->setMultiple();
    typeOver("nonsense");
    EXPECT_TRUE(qwx::endTyping());
    EXPECT_EQ(picker->text(), "");
    EXPECT_TRUE(picker->edit->showsMultiple());
}

TEST_F(ChannelPickers, ShowTheNamesOfStrangersAndAreOffWithoutTheirChannel) {
    // A gauge is not a channel, so the picker can show the item's name while channel() stays null.
    const auto message = addItem(TID_GAUGE, "Gone");
    picker->setChannelItem(message);
    EXPECT_EQ(picker->text(), "Gone");
    EXPECT_FALSE(picker->channel());

    // A text channel is outside the Numeric list, which makes it unlisted for this picker.
    UnifiedChannel& text = add(ChannelKind::Text, "Driver");
    picker->setDisabledWhenUnlisted(true);
    EXPECT_TRUE(picker->IsEnabled());
    picker->setChannel(&text);
    EXPECT_FALSE(picker->IsEnabled());
    picker->setChannel(&rpm);
    EXPECT_TRUE(picker->IsEnabled());
    // Disable() by the caller outweighs the automatic rule: a listed channel does not switch the
    // picker on again.
    picker->Disable();
    picker->setChannel(&wheel);
    EXPECT_FALSE(picker->IsEnabled());
}

TEST_F(ChannelPickers, AreEmptyForFiltersWhoseInputWasCleared) {
    const quor::RCPtr<SetupItem> gauge = addItem(TID_GAUGE, "Gauge");
    InputModifierChain chain(gauge, RID_INPUT);
    chain.setSource(rpm.item());
    chain.addFilter();
    // Clearing the source while the chain has a filter must read as no channel, not as a lost one.
    // Compare the test below, where a name without a channel is shown as missing.
    chain.setSource(nullptr);
    picker->setReferenceOf(gauge, RID_INPUT);
    EXPECT_EQ(picker->text(), "");
    EXPECT_FALSE(InputChannel::ofReference(gauge, RID_INPUT).lost);
}

TEST_F(ChannelPickers, ShowMissingChannelsUntilTheyAreClearedOrReplaced) {
    const quor::RCPtr<SetupItem> gauge = addItem(TID_GAUGE, "Gauge");
    // No channel of the setup is called "Oil", so the reference has a name but nothing to lead to.
    setReferenceByName(*gauge, RID_INPUT, TID_OUTPUT, "Oil");
    picker->setReferenceOf(gauge, RID_INPUT);
    EXPECT_EQ(picker->text(), "Missing channel 'Oil'");
    std::vector<UnifiedChannel*> told;
    picker->channelChanged.connect(picker, [&](UnifiedChannel* channel) { told.push_back(channel); });

    // Enter without typing, and a text that is refused, both keep the missing reference and report
    // no change. Only an emptied text that Enter confirms drops it, which is reported once as
    // null.
    click(*picker->edit);
    press(WXK_RETURN);
    typeOver("nonsense");
    press(WXK_RETURN);
    EXPECT_EQ(picker->text(), "Missing channel 'Oil'");
    EXPECT_THAT(told, ElementsAre());
    typeOver("");
    press(WXK_DELETE);
    press(WXK_RETURN);
    EXPECT_FALSE(picker->showsMissingChannel());
    EXPECT_EQ(picker->text(), "");
    EXPECT_THAT(told, ElementsAre(nullptr));

    // Loading a reference is not reported as a change: the list afterwards holds just the earlier
    // null and the wheel that was typed.
    picker->setReferenceOf(gauge, RID_INPUT);
    click(*picker->edit);
    typeOver("wheel speed");
    press(WXK_RETURN);
    EXPECT_THAT(told, ElementsAre(nullptr, &wheel));
}

TEST_F(ChannelPickers, SearchTheListInADialog) {
    picker->setChannel(&rpm);
    picker->setExcludedChannel(&rpm);
    picker->setMultipleSelection(true);
    std::vector<UnifiedChannel*> chosen;
    picker->channelsChosen.connect(picker, [&](const auto& channels) { chosen = channels; });
    // Queued before runSelectionDialog(), which blocks until accept() ends the dialog. The locals
    // captured by reference are therefore still alive when this runs.
    inNextDialog([&](wxDialog& window) {
        auto& dialog = dynamic_cast<ChannelSelectionDialog&>(window);
        keepPicture(dialog, "channel_selection");
        // The picker's present channel is the excluded one, so nothing is selected at first and OK
        // is off. Selecting it by code has no effect either.
        EXPECT_FALSE(dialog.FindWindow(wxID_OK)->IsEnabled());
        dialog.selectChannel(&rpm);
        EXPECT_FALSE(dialog.selectedChannel());
        type("wheel");
        dialog.selectChannel(&wheel);
        EXPECT_TRUE(dialog.FindWindow(wxID_OK)->IsEnabled());
        dialog.accept();
    });
    EXPECT_EQ(picker->runSelectionDialog(), wxID_OK);
    EXPECT_EQ(picker->channel(), &wheel);
    EXPECT_THAT(chosen, ElementsAre(&wheel));

    // Without a model the result is Cancel at once. No steps are queued for a dialog here, so none
    // may open.
    picker->setModel({});
    EXPECT_EQ(picker->runSelectionDialog(), wxID_CANCEL);
}

TEST_F(ChannelPickers, GoFromTheirSearchToItsHitsWithDown) {
    inNextDialog([&](wxDialog&) {
        // Both names contain "e", and "Engine RPM" begins with it, so it is highlighted. The first
        // Down enters the list there and the second goes on to "Wheel Speed".
        type("e");
        press(WXK_DOWN); // to the best match, which is highlighted
        press(WXK_DOWN);
        press(WXK_RETURN);
    });
    EXPECT_EQ(picker->runSelectionDialog(), wxID_OK);
    EXPECT_EQ(picker->channel(), &wheel);
}

TEST_F(ChannelPickers, TakeAllHitsOfASearch) {
    std::vector<UnifiedChannel*> chosen;
    picker->setMultipleSelection(true);
    picker->channelsChosen.connect([&](const std::vector<UnifiedChannel*>& all) { chosen = all; });
    inNextDialog([&](wxDialog&) {
        // "ee" is in "Wheel Speed" and in "Free", which is added before the dialog runs, but not
        // in "Engine RPM". Ctrl+A must select these two hits and not the whole list.
        type("ee");
        press(WXK_DOWN);
        press('A', wxMOD_CONTROL);
        press(WXK_RETURN);
    });
    add(ChannelKind::Scalar, "Free");
    EXPECT_EQ(picker->runSelectionDialog(), wxID_OK);
    EXPECT_EQ(chosen.size(), 2);
}

TEST_F(ChannelPickers, TakeTheFirstHitOfTheirSearchWithEnter) {
    picker->setChannel(&rpm);
    UnifiedChannel& gear = add(ChannelKind::Scalar, "Gear");
    add(ChannelKind::Scalar, "Front Gear");
    // The picker carries its channel from one round to the next, so "wheel" stands between the two
    // searches for Gear to make the last one a real change. "Front Gear" contains "gear" too, but
    // "Gear" begins with it.
    for (const auto& [typed, taken] :
         {std::pair("wheel", &wheel), {"eng", &rpm}, {"gea", &gear}, {"wheel", &wheel}, {"gear", &gear}}) {
        inNextDialog([&](wxDialog&) {
            settle();
            type(typed);
            press(WXK_RETURN);
        });
        EXPECT_EQ(picker->runSelectionDialog(), wxID_OK);
        EXPECT_EQ(picker->channel(), taken);
    }
    // The present channel must not win just because it is among the hits: "oiltemp_1" is the end
    // of ENG_OilTemp_1 but only a part of ENG_OilTemp_15.
    UnifiedChannel& first = add(ChannelKind::Scalar, "ENG_OilTemp_1");
    picker->setChannel(&add(ChannelKind::Scalar, "ENG_OilTemp_15")); // the search finds this one too
    inNextDialog([&](wxDialog&) {
        settle();
        type("oiltemp_1");
        press(WXK_RETURN);
    });
    EXPECT_EQ(picker->runSelectionDialog(), wxID_OK);
    EXPECT_EQ(picker->channel(), &first);
}

TEST_F(ChannelPickers, TakeTheFirstChannelThatIsDropped) {
    NameListClipboardData names;
    // Unknown names are skipped, and the order of the dropped names decides, not that of the
    // setup, where Engine RPM was added first. If no name is known, drop() returns false and the
    // channel stays.
    names.setNames({"Unknown", "Wheel Speed", "Engine RPM"});
    EXPECT_TRUE(picker->drop(names));
    EXPECT_EQ(picker->channel(), &wheel);
    names.setNames({"Unknown"});
    EXPECT_FALSE(picker->drop(names));
    EXPECT_EQ(picker->channel(), &wheel);
}

TEST_F(ChannelPickers, EditAPropertyInOneUndoStep) {
    const quor::RCPtr<SetupItem> gauge = addItem(TID_GAUGE, "Gauge");
    const auto source = [gauge] { return InputChannel::ofReference(gauge, RID_INPUT); };
    const auto setSource = [gauge](const InputChannelPolicy::Value& channel) {
        gauge->setReference(RID_INPUT, channel ? channel->item() : nullptr);
    };
    // Declared before the properties, which keep its address, so that it is destroyed after them.
    SetupUndoTarget target(*setup);
    Properties properties(&target);
    const auto info = std::make_shared<const PropInfo>(quor::PropertyDescription("input", "Input"),
                                                       PropCategory{"Inputs", "inputs", {}});
    const auto property = properties.addAccessorProperty(quor::functionAccessor(source, setSource),
                                                         InputChannelPolicy(*setup), info);
    // Two editors of one property: the user types in the first, and the second shows whether the
    // change comes back through the property.
    auto* const editor = dynamic_cast<ChannelPicker*>(property->createEditor(nullptr, panel));
    auto* const second = dynamic_cast<ChannelPicker*>(property->createEditor(nullptr, panel));
    ASSERT_TRUE(editor && second);
    column->Add(editor, 0, wxEXPAND);
    column->Add(second, 0, wxEXPAND);
    settle();

    const unsigned before = history.position();
    click(*editor->edit);
    type("rp");
    press(WXK_RETURN);
    EXPECT_EQ(property->getStringValue(), "Engine RPM");
    EXPECT_EQ(second->channel(), &rpm);
    EXPECT_EQ(history.position(), before + 1);

    // The gauge still refers to the removed channel, so the editor shows it as missing. The
    // removal is the latest step, so a single undo brings the name back.
    rpm.remove();
    settle();
    EXPECT_EQ(second->text(), "Missing channel 'Engine RPM'");
    history.undo();
    settle();
    EXPECT_EQ(second->text(), "Engine RPM");

    // A name that does not match exactly clears the input here, whereas typing "wheel speed" into
    // a picker finds its channel.
    property->setStringValue("engine rpm"); // the case of names matters
    EXPECT_EQ(property->getStringValue(), "");
    EXPECT_FALSE(second->channel());
}

TEST_F(ChannelPickers, OfferNewLogicChannelsOnlyInTheirLists) {
    const auto logic = channels.getChannelFilterModel(ChannelFlag::Alarm);
    // Counts the buttons directly inside a dialog that is built but not shown. Comparing counts
    // keeps the test independent of how many buttons it has otherwise.
    const auto buttons = [&](const auto& shownList) {
        auto* const dialog = new ChannelSelectionDialog(frame, shownList, {});
        int count = 0;
        for (const wxWindow* const child : dialog->GetChildren())
            count += dynamic_cast<const qwx::Button*>(child) != nullptr;
        dialog->Destroy();
        return count;
    };
    const int ordinary = buttons(list);
    // The extra button needs both this function and a list of alarm channels. The function is
    // shared by the whole program, so it is taken away again at the end.
    channelWindows().addLogicChannel = [](auto&&...) { return nullptr; };
    EXPECT_EQ(buttons(list), ordinary);
    EXPECT_EQ(buttons(logic), ordinary + 1);
    channelWindows().addLogicChannel = {};
}

TEST_F(ChannelPickers, TakeNoneForChannelsThatDiffer) {
    picker->setMultiple();
    int changes = 0;
    picker->channelChanged.connect(picker, [&] { ++changes; });
    // Entering and leaving the field without typing must not count as a choice. Selecting "none"
    // in the dialog does count, although channel() gives no channel before it either.
    click(*picker->edit);
    other->SetFocus();
    settle();
    EXPECT_EQ(changes, 0);
    inNextDialog([&](wxDialog& window) {
        auto& dialog = dynamic_cast<ChannelSelectionDialog&>(window);
        dialog.selectChannel(nullptr);
        dialog.accept();
    });
    picker->runSelectionDialog();
    EXPECT_EQ(changes, 1);
    EXPECT_TRUE(picker->edit->GetHint().empty());
}

TEST_F(ChannelPickers, SortTheirDialogWithoutTheExcludedChannel) {
    // Added against the alphabet, so that the expected order can only come from sorting. The entry
    // for no channel stays in front.
    add(ChannelKind::Scalar, "Brake");
    add(ChannelKind::Scalar, "Air");
    picker->setExcludedChannel(&rpm);
    std::vector<quor::String> shown;
    inNextDialog([&](wxDialog& dialog) {
        for (wxWindow* child : dialog.GetChildren())
            if (const auto* grid = dynamic_cast<qwx::ModelGridAuto*>(child))
                for (int row = 0; row < grid->model()->rowCount(); ++row)
                    shown.push_back(grid->model()->getText({row, 0}));
        dynamic_cast<ChannelSelectionDialog&>(dialog).accept();
    });
    picker->runSelectionDialog();
    EXPECT_THAT(shown, ElementsAre("{None}", "Air", "Brake", "Wheel Speed"));
}

TEST_F(ChannelPickers, AskOtherProgramsForTheChannelListsOwnFormat) {
    ChannelListCopyData copied(*setup);
    copied.setChannels({&wheel});
    const wxDataFormat format = ChannelListCopyData::channelListFormat();
    // Set is the direction in which data is received, so this asks whether a drop on the edit can
    // deliver the format.
    EXPECT_TRUE(picker->edit->GetDropTarget()->GetDataObject()->IsSupported(format, wxDataObject::Set));
    EXPECT_TRUE(picker->drop(*copied.GetObject(format)));
    EXPECT_EQ(picker->channel(), &wheel);
}

TEST_F(ChannelPickers, CloseTheirDialogWithWhatItWasOpenedFor) {
    // showSelectionDialog() does not wait for its dialog, so the test looks for it among the
    // top-level windows and gets null once it has closed.
    const auto dialog = [] {
        const auto isDialog = [](wxWindow* window) { return dynamic_cast<ChannelSelectionDialog*>(window); };
        const auto found = std::ranges::find_if(wxTopLevelWindows, isDialog);
        return found == wxTopLevelWindows.end() ? nullptr : isDialog(*found);
    };
    auto* const neighbour = new ChannelPicker(panel);
    neighbour->setModel(list);
    // The label just before the neighbour supplies the last part of the title of its dialog.
    column->Add(new qwx::Label(panel, "Reset"));
    column->Add(neighbour);
    // The order matters: the last entry destroys the picker that the others use. Hiding the panel
    // is undone by Show() at the start of the next round.
    const std::pair<const char*, std::function<void()>> ends[] = {
        {"another channel is edited", [&] { picker->setExcludedChannel(&wheel); }},
        {"another setup is open", [&] { picker->setModel(channels.getChannelFilterModel(0)); }},
        {"another page is shown", [&] { panel->Hide(); }},
        {"another picker's dialog opens",
         [&] {
             // The picker's own dialog must be gone after settle(), so the one found here is the
             // neighbour's. It is cancelled so that the check after end() finds none.
             neighbour->showSelectionDialog();
             settle();
             EXPECT_EQ(quor::String(dialog()->GetTitle()), "Channel Selection - Reset");
             dialog()->cancel();
         }},
        {"the picker goes", [&] { picker->Destroy(); }},
    };
    // Starts with another exclusion, so that excluding wheel in the first round is a change.
    picker->setExcludedChannel(&rpm);
    for (const auto& [what, end] : ends) {
        SCOPED_TRACE(what);
        panel->Show();
        picker->showSelectionDialog();
        settle();
        ASSERT_TRUE(dialog());
        end();
        settle();
        EXPECT_FALSE(dialog());
    }
}

TEST_F(ChannelPickers, HaveRoomForNamesInLargeTexts) {
    const auto width = [&](int textPercent) {
        qwx::setTextScale(textPercent);
        auto* const dialog = new ChannelSelectionDialog(frame, list, {});
        const int result = dialog->GetSizer()->CalcMin().x;
        dialog->Destroy();
        return result;
    };
    // The large size is measured first, because the text scale is global and the second call
    // leaves it at 100 percent for later tests.
    const int large = width(150);
    EXPECT_GE(large, width(100) + 100);
}

TEST_F(ChannelPickers, KeepWhatIsSelectedInTheDialogWhileChannelsChange) {
    auto* const dialog = new ChannelSelectionDialog(frame, list, {.offersNone = true});
    // The changes move the selected row about. With {None} as row 0, Engine RPM is in row 2 behind
    // Air, in row 1 once Air becomes Zone, and in row 2 again behind Brake. The selection must
    // follow the channel, not the row number.
    UnifiedChannel& air = add(ChannelKind::Scalar, "Air");
    dialog->selectChannel(&rpm);
    channels.renameChannel(air, "Zone");
    EXPECT_EQ(dialog->selectedChannel(), &rpm);
    air.remove();
    add(ChannelKind::Scalar, "Brake");
    EXPECT_EQ(dialog->selectedChannel(), &rpm);
    dialog->Destroy();
}

} // namespace
