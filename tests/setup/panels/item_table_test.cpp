/*
 * Checks lists and tables of a setup's items with the monitor samples: first MonitorList alone,
 * then MonitorPanel with its table and form in a window. MonitoredSetup provides known gauges, and
 * tests compare names, rates and the position in the history. An edit runs from a click or key
 * through an editor into an undo step, and comes back to rows and form through posted events. That
 * is why settle or runPosted stands before many of the checks.
 */
#include "setup/panels/item_table.h"

#include <gmock/gmock.h>

#include "setup/channels/channel_setup.h"
#include "setup/panels/sample_feature.h"
#include "setup/pickers/channel_picker.h"
#include "setup/store/store_items.h"
#include "support/modal_dialog_test.h"
#include "support/new_setup.h"
#include "support/temporary_folder.h"
#include "widgets/buttons/button.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/spin_box.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/app.h"

using namespace sample;
using quor::ModelIndex;
using quor::ModelSelection;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// A setup that monitors Oil, Water and Fuel. After the gauge of Oil, there is a gauge without a channel.
struct MonitoredSetup : ChannelSetup {
    MonitoredSetup() {
        runAsStep(*setup, "Fill", [&] {
            page = info->appendItem(TID_SCREEN_PAGES);
            // Marks the page as the one for all screens, which is the page that MonitorPanel looks
            // for.
            page->insertValueT<uint16_t>(VID_IDNUM, PAGE_ALL_SCREENS);
            addMonitorChannel(channel("Oil"));
            // The list leaves this gauge out, so its rows differ from the places in the group:
            // Water is row 1 of the list but item 2 of the page.
            page->appendItem(TID_GAUGE)->setString(VID_NAME, "Other");
            addMonitors(*setup, {channel("Water"), channel("Fuel")});
            // Boost exists but isn't monitored, so tests have a channel left to pick or to add.
            channel("Boost");
        });
    }

    // Makes the channel when it is first named and finds it again after that, so the same name can
    // be used throughout a test.
    Item channel(const char* name) {
        if (!setup->findChannelItem(name)) add(ChannelKind::Scalar, name);
        return setup->findChannelItem(name);
    }
    quor::RCPtr<SetupGroup> gauges() const { return page->getGroup(TID_GAUGE); }
    std::string lastStep() const { return history.getText(history.currentIndex()).toUtf8(); }

    static std::vector<std::string> names(const SetupItems& items) {
        std::vector<std::string> all;
        for (const Item& item : items) all.push_back(item->getString(VID_NAME).toUtf8());
        return all;
    }
    static ModelSelection rows(std::initializer_list<int> numbers) {
        ModelSelection selection;
        for (const int row : numbers) selection.select({row, -1});
        return selection;
    }

    Item page;
};

class ItemLists : public UiThread, protected MonitoredSetup {
  protected:
    ItemLists() { list.setGroup(gauges()); }

    MonitorList list;
};

TEST_F(ItemLists, EraseTheirItemsInOneStep) {
    const unsigned before = history.position();
    EXPECT_FALSE(list.eraseSelection({}));
    // Rows count only listed gauges, so 2 and 0 are Fuel and Oil. Other isn't listed and stays in
    // the group.
    EXPECT_TRUE(list.eraseSelection(rows({2, 0})));
    EXPECT_THAT(names(gauges()->items()), ElementsAre("Other", "Water"));
    EXPECT_THAT(names(list.items()), ElementsAre("Water"));
    EXPECT_EQ(history.position(), before + 1);
    EXPECT_EQ(lastStep(), "Remove monitor channels");
    history.undo();
    EXPECT_THAT(names(list.items()), ElementsAre("Oil", "Water", "Fuel"));
}

TEST_F(ItemLists, EraseNothingWhenOneItemMustStay) {
    struct Refusing final : ItemListModel {
        void eraseItem(SetupItem& item) override {
            // Whichever of the two rows is erased first, the exception has to leave both of them
            // in place.
            if (item.getString(VID_NAME) == "Oil") throw quor::Exception("It is needed");
            item.remove();
        }
    } all;
    all.setGroup(gauges());
    const unsigned before = history.position();
    // This model has no filter, so Other has a row too, and rows 0 and 3 are Oil and Fuel. The
    // exception takes the whole step back: Fuel stays as well, and the history doesn't move.
    EXPECT_THROW(all.eraseSelection(rows({0, 3})), quor::Exception);
    EXPECT_THAT(names(all.items()), ElementsAre("Oil", "Other", "Water", "Fuel"));
    EXPECT_EQ(history.position(), before);
}

TEST_F(ItemLists, MoveTheirItemsPastThoseThatAreNotListed) {
    // Row 0 can't go further up, so the whole move is refused and row 1 stays too. The same holds
    // for the last row and a move down.
    EXPECT_FALSE(list.moveSelection(rows({0, 1}), -1));
    EXPECT_FALSE(list.moveSelection(rows({2}), 1));
    // The listed Oil, Water, Fuel become Water, Fuel, Oil. Other keeps its place as the second
    // item of the group, since gauges trade places only with listed ones.
    EXPECT_TRUE(list.moveSelection(rows({1, 2}), -1));
    EXPECT_THAT(names(gauges()->items()), ElementsAre("Water", "Other", "Fuel", "Oil"));
    // Water goes from row 0 to row 1, past Fuel and over the unlisted Other.
    EXPECT_TRUE(list.moveSelection(rows({0}), 1));
    EXPECT_THAT(names(list.items()), ElementsAre("Fuel", "Water", "Oil"));
    history.undo();
    history.undo();
    EXPECT_THAT(names(gauges()->items()), ElementsAre("Oil", "Other", "Water", "Fuel"));
}

TEST_F(ItemLists, AreReadOnceForAStepAndFollowChannelsAndTheirGroupsEnd) {
    int reads = 0;
    list.rowsRead.connect([&] { ++reads; });
    runAsStep(*setup, "Rates", [&] {
        // Three gauges change in one step, yet the rows are read once, when the posted events run.
        for (const Item& gauge : list.items()) setMonitorRate(*gauge, 7);
    });
    runPosted();
    EXPECT_EQ(reads, 1);

    channels.eraseRow(channels.indexOf(channels.findByName("Water")).row());
    EXPECT_THAT(names(list.items()), ElementsAre("Oil", "Fuel"));
    runAsStep(*setup, "Remove", [&] {
        // The group goes with its page while the step is still open. The list may be asked for a
        // text before it has read its rows again, and has to answer with an empty one.
        page->remove();
        EXPECT_EQ(list.getText(ModelIndex(0, 0)), "") << "columns aren't asked for removed items";
    });
    EXPECT_THAT(list.items(), IsEmpty());
    EXPECT_FALSE(list.isEditable());
}

class ItemTables : public ModalDialogTest, protected MonitoredSetup {
  protected:
    ItemTables() {
        panel->setSetup(setup);
        settle();
    }
    // Bases are destroyed in reverse order, so MonitoredSetup goes before the frame of
    // ModalDialogTest. The windows have to go first, while the setup that they show still exists.
    ~ItemTables() override { frame->DestroyChildren(); }

    void clickCell(int row, int column, int modifiers = wxMOD_NONE) {
        const wxRect cell = grid().cellClientRect(row, column);
        click(grid().viewport(), cell.GetPosition() + cell.GetSize() / 2, wxMOUSE_BTN_LEFT, modifiers);
    }
    void clickButton(ItemTable::Editor::Action action) { click(*panel->table->editor().button(action)); }
    qwx::AbstractModelGrid& grid() const { return panel->table->grid(); }
    // Looked up at each call, since the form may have made new controls for another selection.
    qwx::SpinBox& rateBox() const { return *findIn<qwx::SpinBox>(*panel->form); }
    qwx::TextEdit& rateEdit() const { return *findIn<qwx::TextEdit>(rateBox()); }
    std::vector<int> rates() const {
        std::vector<int> all;
        for (const Item& gauge : panel->table->model().items()) all.push_back(monitorRate(*gauge));
        return all;
    }

    MonitorPanel* const panel = new MonitorPanel(frame);
};

TEST_F(ItemTables, TheFormWritesAllSelectedItemsInOneStepAndShowsUndo) {
    // The rates are now 1, 1 and 9. Oil and Fuel differ, so the box can't show one number for
    // both.
    setMonitorRate(*gauges()->lastItem(), 9);
    clickCell(0, 0);
    clickCell(2, 0, wxMOD_CONTROL);
    settle();
    EXPECT_THAT(names(panel->form->items()), ElementsAre("Oil", "Fuel"));
    EXPECT_EQ(rateEdit().GetHint(), wxS("?")) << "the rates differ";

    const unsigned before = history.position();
    const qwx::SpinBox* const box = &rateBox();
    typeOver(rateEdit(), "5");
    press(WXK_RETURN);
    settle();
    // Both selected gauges get 5, and Water between them keeps 1. Undo brings each its own rate
    // back, 1 and 9, not one value for both.
    EXPECT_THAT(rates(), ElementsAre(5, 1, 5));
    EXPECT_EQ(history.position(), before + 1);
    EXPECT_EQ(&rateBox(), box) << "a new form would take the focus from the user";

    history.undo();
    settle();
    EXPECT_THAT(rates(), ElementsAre(1, 1, 9));
    EXPECT_EQ(rateEdit().GetHint(), wxS("?")) << "the rates differ";
}

TEST_F(ItemTables, AFormThatWasHiddenShowsWhatHasChangedMeanwhile) {
    clickCell(0, 0);
    panel->Hide();
    setMonitorRate(*gauges()->itemAt(0), 42);
    settle();
    panel->Show();
    // The form may catch up some time after it is shown, so the test waits for the new rate.
    EXPECT_TRUE(runUntil([&] { return rateEdit().text() == "42"; }));
}

TEST_F(ItemTables, ChannelsArePickedInCellsAndInTheForm) {
    clickCell(1, 0);
    const unsigned before = history.position();
    grid().editCell(1, 0, true);
    settle();
    EXPECT_EQ(history.position(), before) << "showing a channel writes nothing";
    // The start of a name is enough: Return takes the matching channel, closes the cell editor and
    // makes one step.
    typeOver("Boo");
    press(WXK_RETURN);
    settle();
    EXPECT_EQ(grid().cellText(1, 0), "Boost");
    EXPECT_EQ(grid().openEditor(), nullptr);
    EXPECT_EQ(history.position(), before + 1);
    ChannelPicker& picker = *findIn<ChannelPicker>(*panel->form);
    EXPECT_EQ(picker.text(), "Boost");

    typeOver(*picker.edit, "Wat");
    press(WXK_RETURN);
    EXPECT_EQ(grid().cellText(1, 0), "Water");
    EXPECT_EQ(history.position(), before + 2);

    // The row is removed while its own form writes a value.
    press('A', wxMOD_CONTROL);
    // Empties the picker's text. Return then leaves the gauge without a channel, the filter of
    // MonitorList drops its row, and the form loses the item that it is just writing.
    press(WXK_DELETE);
    press(WXK_RETURN);
    settle();
    EXPECT_THAT(names(panel->table->model().items()), ElementsAre("Oil", "Fuel"));
    EXPECT_THAT(panel->form->items(), IsEmpty());
}

TEST_F(ItemTables, TheSelectionStaysWithItsItemsOrGoesToTheNext) {
    clickCell(0, 0);
    clickButton(ItemTable::Editor::Action::Remove);
    EXPECT_THAT(names(panel->form->items()), ElementsAre("Water"));
    history.undo();
    EXPECT_THAT(names(panel->form->items()), ElementsAre("Water")) << "undo selects nothing";
    clickCell(0, 0);
    history.redo();
    EXPECT_THAT(panel->form->items(), IsEmpty()) << "what is gone isn't selected, nor is its neighbour";
    history.undo();

    // The grid now shows Fuel, Oil, Water, while the model keeps Oil, Water, Fuel. Row 0 of the
    // grid is therefore Fuel, and once it is deleted the selection stays on row 0, which has
    // become Oil.
    panel->table->editor().sortProxy()->setSort(0, quor::ModelSortMode::Ascending);
    clickCell(0, 1);
    press(WXK_DELETE);
    EXPECT_EQ(grid().selection(), ModelSelection(ModelIndex(0, 1)));
    EXPECT_THAT(names(panel->table->model().items()), ElementsAre("Oil", "Water"));
    EXPECT_EQ(lastStep(), "Remove monitor channel");
    clickCell(1, 0);
    press(WXK_DELETE);
    EXPECT_THAT(names(panel->form->items()), ElementsAre("Oil")) << "no row follows the last one";
    history.undo();

    panel->table->selectAll();
    EXPECT_TRUE(panel->deleteSelection());
    EXPECT_FALSE(panel->canDelete());
    EXPECT_THAT(panel->form->items(), IsEmpty());
}

TEST_F(ItemTables, WhatIsAddedIsSelectedAndWhatIsRefusedIsShown) {
    SetupItems chosen{channel("Boost"), channel("Oil")};
    // chosen is captured by reference, so the second add sees the list after Oil was taken out.
    panel->table->addItems = [&](SetupGroup&) { return addMonitors(*setup, chosen); };
    answerNextNativeDialog(GTK_RESPONSE_OK);
    // Oil is monitored already, so addMonitors throws after it has added Boost. The step is taken
    // back as a whole and 3 rows remain. The message comes up in a native dialog, so its answer
    // has to be arranged beforehand.
    panel->table->editor().add();
    EXPECT_EQ(grid().rowCount(), 3);

    chosen.pop_back();
    panel->table->editor().add();
    EXPECT_THAT(names(panel->form->items()), ElementsAre("Boost"));
}

TEST_F(ItemTables, ShowTheGroupThatUndoBringsBack) {
    clickCell(0, 0);
    // No Return follows, so the box still holds an unfinished 33 when its gauge disappears.
    typeOver(rateEdit(), "33");
    runAsStep(*setup, "Remove", [&] { page->remove(); });
    settle();
    EXPECT_EQ(grid().rowCount(), 0);
    EXPECT_THAT(panel->form->items(), IsEmpty());
    history.undo();
    settle();
    EXPECT_EQ(grid().rowCount(), 3);
}

TEST_F(ItemTables, LetTheirSetupGoInTheMiddleOfAnEdit) {
    // Destroying comes second, since the panel can't be used after it.
    for (const bool isDestroyed : {false, true}) {
        std::weak_ptr<::Setup> other;
        {
            // The test's own pointer to the copy ends with this block, so that only the panel and
            // what belongs to it can keep the copy alive.
            const std::shared_ptr<::Setup> copy = setup->clone();
            other = copy;
            panel->setSetup(copy);
        }
        clickCell(0, 1);
        grid().editCell(0, 1, true);
        // The cell editor is still open with an uncommitted text when the setup is taken away. If
        // the editor or one of its callbacks held on to the setup, it wouldn't expire.
        type("12");
        isDestroyed ? void(panel->Destroy()) : panel->setSetup(nullptr);
        settle();
        EXPECT_TRUE(other.expired());
    }
}

TEST_F(ItemTables, OnlyShowALockedSetup) {
    const TemporaryFolder folder;
    const quor::String path = (folder.path / "locked.setup").string();
    const Velmora5::Session store;
    // Written straight into a store, with a display type and one gauge as its whole content. The
    // file opens as a setup that panels may show but not change.
    const Velmora5::ItemHandle contents = Velmora5::appendItem(store.root(), TID_SETUP);
    Velmora5::setValueT<uint16_t>(contents, VID_DISPLAY_TYPE, DISPLAY_JW24);
    Velmora5::appendItem(contents, TID_GAUGE);
    ASSERT_EQ(store.saveFile(path), 0u);
    const std::shared_ptr<::Setup> locked = ::Setup::openShared(path);

    // The gauge has no channel, so the filter of MonitorList would hide the only row.
    panel->table->model().filter = nullptr;
    panel->table->setGroup(locked->getInfoItem()->getGroup(TID_GAUGE));
    panel->table->selectAll();
    ASSERT_EQ(panel->form->items().size(), 1u);
    EXPECT_FALSE(panel->form->IsEnabled());
    EXPECT_FALSE(panel->table->editor().button(ItemTable::Editor::Action::Add)->IsEnabled());
    EXPECT_FALSE(panel->deleteSelection());
    grid().editCell(0, 1, true);
    EXPECT_EQ(grid().openEditor(), nullptr);

    // Makes mayWrite public so that the test can ask it: yes for the ordinary setup, no for the
    // locked one.
    struct Writer final : SetupPanel {
        using SetupPanel::mayWrite;
        using SetupPanel::SetupPanel;
    } writer(frame);
    writer.setSetup(setup);
    EXPECT_TRUE(writer.mayWrite());
    writer.setSetup(locked);
    EXPECT_FALSE(writer.mayWrite());
}

class MonitorPanels : public ModalDialogTest, protected NewSetup {
  protected:
    // The theme belongs to the whole app, so the native one is put back for the tests that follow.
    ~MonitorPanels() override { qwx::App::useTheme(qwx::ThemeMode::Native); }

    UnifiedChannel& oil = add(ChannelKind::Scalar, "Oil");
};

TEST_F(MonitorPanels, AddWhatTheUserChooses) {
    auto* const panel = new MonitorPanel(frame);
    // Showing a setup must not write to it, or opening the panel would already count as an edit.
    EXPECT_TRUE(changesNothing(*setup, [&] {
        panel->setSetup(setup);
        settle();
    }));
    // Has to be arranged before add is called, because the dialog is modal and add returns only
    // after it has closed.
    inNextDialog([this](wxDialog& dialog) {
        dynamic_cast<ChannelSelectionDialog&>(dialog).selectChannel(&oil);
        dynamic_cast<qwx::Dialog&>(dialog).accept();
    });
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { panel->table->editor().add(); }));
    EXPECT_TRUE(findMonitorGauge(*setup->findChannelItem("Oil")));
}

TEST_F(MonitorPanels, AreShownInBothThemes) {
    const SetupItems added = addMonitors(*setup, {setup->findChannelItem("Oil")});
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        qwx::App::useTheme(mode);
        // Colours are registered again after each change of theme, before the panel that uses them
        // is made.
        qwx::registerThemeColours();
        auto* const panel = new MonitorPanel(frame);
        panel->setSetup(setup);
        panel->table->select(added);
        settle();
        keepPicture(*panel, mode == qwx::ThemeMode::Dark ? "monitors_dark" : "monitors_light");
        panel->Destroy();
    }
}

} // namespace
