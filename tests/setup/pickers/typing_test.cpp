/*
 * Checks that typing ends alike in different input fields, whether they are in a page, a modal
 * dialog or a slid-out panel. Field hides the differences between the controls: reset() gives a
 * known value, place() says where to click, and value() tells what was accepted. typeIntoAll()
 * builds the table of cases, and typeInto() puts one field beside a plain text field, types, ends
 * the typing in one way after another and compares the value. Counters behind the Save and Undo
 * actions show whether a shortcut reached the window or was used up by the typing.
 */
#include <wx/sizer.h>

#include "docking/dock_auto_hide.h"
#include "docking/dock_document.h"
#include "docking/docked_window.h"
#include "docking/main_dock_panel.h"
#include "framework/base/paths.h"
#include "framework/models/random_access_model.h"
#include "maths/unit_selector.h"
#include "setup/channels/channel_setup.h"
#include "setup/pickers/channel_cell_editor.h"
#include "setup/pickers/channel_picker.h"
#include "support/modal_dialog_test.h"
#include "support/temporary_folder.h"
#include "widgets/actions/action.h"
#include "widgets/files/file_address_bar.h"
#include "widgets/frames/dialog.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/colour_picker.h"
#include "widgets/inputs/double_edit.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/popups/transient_window.h"
#include "widgets/windows/panel.h"

using quor::String;

namespace {

/// An input field with a value.
class Field {
  public:
    virtual ~Field() = default;
    virtual wxWindow& window() = 0;
    /// Restores the initial value.
    virtual void reset() = 0;
    virtual String value() = 0;
    /// Returns the position that the user clicks to type.
    virtual wxPoint place() { return wxDefaultPosition; }
    /// True if a click only selects the field, and typing needs a key first.
    virtual bool opensByKey() const { return false; }
};

template <class Control>
class FieldOf : public Field {
  public:
    explicit FieldOf(Control* control) : control(control) {}
    wxWindow& window() override { return *control; }

  protected:
    // Owned by its parent window, not by this object. Handlers of derived classes capture the
    // field itself, so the field has to live as long as the control can send signals.
    Control* const control;
};

class TextField final : public FieldOf<qwx::TextEdit> {
  public:
    explicit TextField(wxWindow* parent) : FieldOf(new qwx::TextEdit(parent)) {
        // value() gives what the control reported, not what it shows, so a text that is displayed
        // but not committed fails the test.
        control->committed.connect(control, [this](const String& text) { stored = text; });
    }
    // Sets the control and the stored copy together, so that value() is right even if setText()
    // reports nothing.
    void reset() override { control->setText(stored = "Dash"); }
    String value() override { return stored; }

  private:
    String stored;
};

class NumberField final : public FieldOf<qwx::DoubleEdit> {
  public:
    explicit NumberField(wxWindow* parent) : FieldOf(new qwx::DoubleEdit(parent)) {
        control->valueCommitted.connect(control, [this](double number) { stored = number; });
    }
    void reset() override { control->setValue(stored = 5); }
    String value() override { return quor::toString(stored); }

  private:
    double stored = 0;
};

class UnitField final : public FieldOf<qtr::UnitSelector> {
  public:
    explicit UnitField(wxWindow* parent)
        : FieldOf(new qtr::UnitSelector(parent, std::make_shared<quor::units::UnitSystem>())) {}
    void reset() override { control->setUnit({"km/h", "speed"}); }
    String value() override { return control->unit().toText(); }
};

class ColourField final : public FieldOf<qwx::ColourPicker> {
  public:
    explicit ColourField(wxWindow* parent) : FieldOf(new qwx::ColourPicker(parent)) {}
    void reset() override { control->setColour(qwx::SmartColour("#112233")); }
    String value() override { return quor::colourToString(control->colour().colour()); }
};

// A null channel gives an empty name, so cells without a channel can be shown and compared.
String nameOf(const quor::RCPtr<SetupItem>& channel) {
    return channel ? String(channel->getString(VID_NAME)) : String();
}

class ChannelField final : public FieldOf<ChannelPicker> {
  public:
    ChannelField(wxWindow* parent, ChannelSetup& setup) : FieldOf(new ChannelPicker(parent)) {
        control->setModel(setup.channels.getChannelFilterModel(ChannelFlag::Numeric));
    }
    // Relies on the test fixture, which adds a channel of this name.
    void reset() override { control->setChannelFromList("Oil"); }
    String value() override { return nameOf(control->selectedChannelItem()); }
};

class AddressField final : public FieldOf<qwx::FileAddressBar> {
  public:
    AddressField(wxWindow* parent, String folder)
        : FieldOf(new qwx::FileAddressBar(parent)), folder(std::move(folder)) {
        control->pathSelected.connect(
            control, [this](const quor::ShellPath& path) { stored = path.getFileSystemPath(); });
    }
    void reset() override { control->setPath(quor::ShellPath::at(stored = folder)); }
    // Only the last folder of the path is compared: "car" after a reset and "front" once the typed
    // path is accepted.
    String value() override { return stored.AfterLast('/'); }
    // Depends on the present width of the bar, so it has to be asked after the layout.
    wxPoint place() override { return {control->GetSize().x - 40, 8}; }

  private:
    const String folder;
    String stored;
};

struct Row {
    String name;
    // Rows are shared, so the callback of a cell editor keeps its row alive by holding a copy of
    // the pointer.
    quor::RCPtr<SetupItem> channel;
};
using RowPtr = std::shared_ptr<Row>;

/// A table with a text and a channel in each row.
class CellField final : public FieldOf<qwx::ModelGrid> {
  public:
    CellField(wxWindow* parent, ChannelSetup& setup, int column)
        : FieldOf(new qwx::ModelGrid(parent)), setup(setup), column(column) {
        auto& name = rows.traits().columns.emplace_back();
        name.textGetter = [](const RowPtr& row) { return row->name; };
        name.editorFactory = [](const RowPtr& row, const auto& cell) {
            return quor::createTextEdit(cell, row->name, [row](const String& text) { row->name = text; });
        };
        auto& channel = rows.traits().columns.emplace_back();
        channel.textGetter = [](const RowPtr& row) { return nameOf(row->channel); };
        // Holds the setup by reference, so the setup has to outlive the table.
        channel.editorFactory = [&setup](const RowPtr& row, const auto& cell) {
            return createChannelEdit(cell, *setup.setup, row->channel,
                                     [row](const quor::RCPtr<SetupItem>& item) { row->channel = item; });
        };
        rows.traits().closeAfterEdit = true;
        // The second row gives Tab somewhere to go from the last cell of the first.
        for (int number = 0; number < 2; ++number) rows.append(std::make_shared<Row>());
        control->setModel(&rows);
        control->setEditorFactory(&rows);
        control->SetMinSize({400, 100});
    }
    void reset() override {
        // Ends an open edit before the rows are written, so that it cannot change them afterwards.
        // The rows are assigned in place and stay the objects that the editors' callbacks hold.
        control->endEdit(false);
        for (const RowPtr& row : rows.rows()) *row = {"Dash", setup.setup->findChannelItem("Oil")};
    }
    String value() override {
        const Row& row = *rows.rows().front();
        return column == 0 ? row.name : nameOf(row.channel);
    }
    wxPoint place() override {
        // The cell's place is relative to the viewport, so the viewport's own position is added to
        // get one within the grid. With the viewport at y = 20 and a cell at y = 0 that is 24
        // high, the click is at 20 + 0 + 12 = 32.
        const wxRect cell = control->cellClientRect(0, column);
        return control->viewport().GetPosition() + cell.GetPosition() + cell.GetSize() / 2;
    }
    bool opensByKey() const override { return true; }

  private:
    ChannelSetup& setup;
    const int column;
    quor::VectorModel<RowPtr, quor::FieldTraitsColumns<RowPtr>> rows;
};

bool isListOpen() {
    // Suggestion lists are top-level windows of their own, so they are not looked for in the
    // field. A hidden one counts as closed.
    return std::ranges::any_of(wxTopLevelWindows, [](const wxWindow* each) {
        return dynamic_cast<const qwx::TransientWindow*>(each) && each->IsShown();
    });
}

enum class End { Enter, Tab, Click, Save, Escape, Undo };

struct Case {
    const char* field;
    std::function<std::unique_ptr<Field>(wxWindow* parent)> create;
    // Holds its own text, as the path for the address field is put together at run time; the
    // expected values are literals.
    std::string typed;
    const char* before;
    const char* after;
    /// A part of a text to type, and the suggestion that Enter and Tab then choose.
    std::string part = {};
    const char* suggested = {};
    /// True if only Enter accepts the text. In the address field of folders, other ways leave the folder as
    /// it is.
    bool takesEnterAlone = false;
    /// True if only Enter accepts a suggestion, and not Tab.
    bool suggestsForEnterAlone = false;
};

class Typing : public ModalDialogTest, protected ChannelSetup {
  protected:
    Typing() {
        qwx::registerThemeColours();
        // "Wheel Speed" is a whole name and also the beginning of a longer one, so typing it must
        // take the shorter. "speed r" fits only "Wheel Speed Rear".
        for (const char* const name : {"Oil", "Wheel Speed", "Wheel Speed Rear"})
            add(ChannelKind::Scalar, name);
        std::filesystem::create_directories(folder.path / "car" / "front");
        // The shortcuts belong to the frame, which is why the test in a modal dialog expects
        // neither action to be triggered.
        save.configure(frame, "Save\tCtrl-S");
        save.triggered.connect([this] { ++saves; });
        undo.configure(frame, "Undo\tCtrl-Z");
        // With this, Ctrl+Z during typing takes back the typing and does not trigger the action,
        // so the counter has to stay at 0 until the typing has ended.
        undo.setTakesBackTyping();
        undo.triggered.connect([this] { ++undone; });
    }

    void end(End way, const wxWindow& elsewhere) {
        switch (way) {
            case End::Enter:
                return press(WXK_RETURN);
            case End::Tab:
                return press(WXK_TAB);
            case End::Click:
                return click(elsewhere);
            case End::Save:
                return press('S', wxMOD_CONTROL);
            case End::Escape:
                return press(WXK_ESCAPE);
            case End::Undo:
                return press('Z', wxMOD_CONTROL);
        }
    }

    /// Ends typing in each possible way, and checks the value that the field then has.
    void typeInto(wxWindow* parent, const Case& typing, bool hasShortcuts) {
        auto* const column = new wxBoxSizer(wxVERTICAL);
        const std::unique_ptr<Field> field = typing.create(parent);
        auto* const elsewhere = new qwx::TextEdit(parent);
        column->Add(elsewhere, 0, wxEXPAND); // above the field, so that no list covers it
        column->Add(&field->window(), 0, wxEXPAND);
        // Replaces the sizer of the case before, which wxWidgets then deletes.
        parent->SetSizer(column);
        parent->Layout();
        // What should become of the typed text. Ctrl+S is a way to accept it only where the Save
        // action can be reached; in a modal dialog the old value stays. For the address, Enter
        // gives "front", while Tab or a click leaves "car".
        const struct {
            End way;
            const char* name;
            bool isTaken;
        } ends[] = {{End::Enter, "Enter", true},
                    {End::Tab, "Tab", !typing.takesEnterAlone},
                    {End::Click, "a click elsewhere", !typing.takesEnterAlone},
                    {End::Save, "Ctrl+S", hasShortcuts && !typing.takesEnterAlone},
                    {End::Escape, "Escape", false},
                    {End::Undo, "Ctrl+Z", false}};
        const auto typeAndEnd = [&](std::string_view text, End way) {
            // The focus goes away before the reset, so that an edit left open by the round before
            // cannot write over the initial value.
            elsewhere->SetFocus();
            field->reset();
            settle();
            click(field->window(), field->place());
            // In a table the click only selects the cell, and typeOver() needs an open editor.
            if (field->opensByKey()) press(WXK_F2);
            settle();
            typeOver(text);
            end(way, *elsewhere);
            settle();
        };
        for (const auto& [way, name, isTaken] : ends) {
            SCOPED_TRACE(name);
            typeAndEnd(typing.typed, way);
            EXPECT_EQ(field->value(), isTaken ? typing.after : typing.before);
            // Reads the counter and sets it back to 0, so that a save is counted for its own round
            // only. It must be exactly one, even though the same key also ends the typing.
            EXPECT_EQ(std::exchange(saves, 0), way == End::Save && hasShortcuts ? 1 : 0);
            EXPECT_EQ(undone, 0);
            EXPECT_FALSE(isListOpen());
        }
        // One way refuses the text and the other accepts it. After both, a second Ctrl+Z must no
        // longer be held back by the field.
        for (const End way : {End::Undo, End::Enter}) {
            typeAndEnd(typing.typed, way);
            press('Z', wxMOD_CONTROL); // the typing has ended, so the shortcut goes to the window
            EXPECT_EQ(std::exchange(undone, 0), hasShortcuts ? 1 : 0);
        }
        for (const End way : {End::Enter, End::Tab}) {
            if (typing.part.empty()) continue;
            typeAndEnd(typing.part, way);
            // For the unit field, "kno" and Enter give "speed:kt", while Tab leaves "speed:km/h".
            const bool isTaken = way == End::Enter || !typing.suggestsForEnterAlone;
            EXPECT_EQ(field->value(), isTaken ? typing.suggested : typing.before);
            EXPECT_FALSE(isListOpen());
        }
        // The focus leaves the field before its window is destroyed, so that no typing is still
        // open then.
        elsewhere->SetFocus();
        settle();
        // The controls go while the field object still exists, since it is released only at the
        // end of this method. Their handlers thus never meet a deleted field.
        parent->DestroyChildren();
    }

    void typeIntoAll(wxWindow* parent, bool hasShortcuts = true) {
        const String car = quor::fromSystemPath(folder.path / "car");
        // Converted to the base class here, because the base is protected: std::make_unique could
        // not convert the test object itself.
        ChannelSetup& own = *this;
        const Case cases[] = {
            {"text", [](auto* parent) { return std::make_unique<TextField>(parent); }, "Tyre", "Dash",
             "Tyre"},
            {"number", [](auto* parent) { return std::make_unique<NumberField>(parent); }, "12", "5", "12"},
            {"unit", [](auto* parent) { return std::make_unique<UnitField>(parent); }, "knots", "speed:km/h",
             "speed:kt", "kno", "speed:kt", false, true},
            {"colour", [](auto* parent) { return std::make_unique<ColourField>(parent); }, "#445566",
             "#112233", "#445566", "silv", "#C0C0C0"},
            {"channel", [&](auto* parent) { return std::make_unique<ChannelField>(parent, own); },
             "Wheel Speed", "Oil", "Wheel Speed", "speed r", "Wheel Speed Rear"},
            {"address", [&](auto* parent) { return std::make_unique<AddressField>(parent, car); },
             quor::appendPath(car, "front").toUtf8(), "car", "front", "", "", true},
            {"cell", [&](auto* parent) { return std::make_unique<CellField>(parent, own, 0); }, "Tyre",
             "Dash", "Tyre"},
            {"cell with a channel", [&](auto* parent) { return std::make_unique<CellField>(parent, own, 1); },
             "Wheel Speed", "Oil", "Wheel Speed", "speed r", "Wheel Speed Rear"},
        };
        for (const Case& each : cases) {
            SCOPED_TRACE(each.field);
            typeInto(parent, each, hasShortcuts);
        }
    }

    const TemporaryFolder folder;
    qwx::Action save, undo;
    int saves = 0, undone = 0;
};

TEST_F(Typing, EndsInAPageAsItIsMeant) {
    typeIntoAll(new qwx::Panel(frame));
}

TEST_F(Typing, GoesOnInTheNextCellAfterASuggestion) {
    CellField field(frame, *this, 1);
    auto& table = dynamic_cast<qwx::ModelGrid&>(field.window());
    // There is no sizer in this test, so the table gets its size by hand.
    table.SetSize(frame->GetClientSize());
    field.reset();
    // Tab has to go on from the edited cell even though the selection covers the whole row: from
    // row 0, column 1, the last one, to row 1, column 0.
    table.setSelection(quor::ModelSelection({0, -1})); // selects the whole row, as after Add
    table.editCell(0, 1, true);
    typeOver("speed r");
    press(WXK_TAB);
    EXPECT_EQ(field.value(), "Wheel Speed Rear");
    EXPECT_TRUE(table.editedCell() == qwx::GridCell(1, 0));
}

TEST_F(Typing, EndsInAModalDialogInTheSameWay) {
    qwx::Dialog dialog(frame, "Fields");
    auto* const content = new qwx::Panel(&dialog);
    dialog.SetSizer(qwx::SizerChain::vertical().add(content, 1, wxEXPAND).build());
    dialog.SetSize(500, 300);
    // The whole series runs inside ShowModal(), which returns only after cancel().
    inNextDialog([&](wxDialog&) {
        typeIntoAll(content, false);
        // Enter and Escape were pressed in the fields many times by now. They must end the typing
        // only, and not the dialog around it.
        EXPECT_FALSE(dialog.hasEnded());
        dialog.cancel();
    });
    dialog.ShowModal();
}

TEST_F(Typing, EndsInASlidOutPanelInTheSameWay) {
    auto* const area = new MainDockPanel(frame);
    area->add(new DockDocument(new qwx::Panel(frame)), DockRight);
    auto* const content = new qwx::Panel(frame);
    area->add(
        new DockedWindow(new DockedWindowInfo(content, "Fields", FindThemedPng("dock_left"), 0, {450, 300})),
        DockLeft);
    settle();
    // The panel is first docked, then set to hide by itself, and only then shown, so that it is
    // slid out while the fields are used.
    findDockedWindow(content)->setAutoHide(true);
    settle();
    area->showWindow(content);
    settle();
    typeIntoAll(content);
    // The panel has to be still open after all the clicks, Tabs and Escapes within it.
    EXPECT_TRUE(area->autoHide().openWindow());
}

} // namespace
