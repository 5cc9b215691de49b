/*
 * Checks reading and writing of window properties by name, the way automation scripts do it. A
 * test builds one real control, gives it the name "subject", and then reaches it through that
 * name, so the search for the window is tested along with the property. Results are read back from
 * the control itself or from its signals, not just through the property functions. A refused value
 * has to raise an AutomationError of kind InvalidArgument. Later tests leave the name out and so
 * address the main window, or switch settings that belong to the whole program.
 */
#include "app/automation/view_properties.h"

#include "app/automation/automated_window.h"
#include "app/automation/automation_windows.h"
#include "app/shell/config_page_sidebar.h"
#include "app/shell/configure_tab.h"
#include "docking/docked_window.h"
#include "docking/main_dock_panel.h"
#include "framework/models/variant_json.h"
#include "framework/services/known_folders.h"
#include "widgets/dialogs/file_browse_edit.h"
#include "widgets/grid/header_view.h"
#include "widgets/grid/standard_item_grid.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/spin_box.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/properties/integer_policies.h"
#include "widgets/properties/property_model.h"

using quor::String;
using quor::Variant;

namespace {

class ViewProperties : public AutomatedWindow {
  protected:
    // Makes a window the one that get() and set() address. Windows are found by name, so a test
    // that needs several subjects destroys the previous one first. The fixed size of 200 by 100 is
    // what later size checks count on.
    template <class Window>
    Window* subject(Window* made) {
        made->SetName(String("subject"));
        made->SetSize(200, 100);
        settle();
        return made;
    }
    // Takes the options by value, so a test can pass extra ones such as "row" while the name is
    // added to a copy.
    Variant get(const char* name, AutomationOptions options = {}) {
        options["name"] = "subject";
        return getViewProperty(*shell, options, name);
    }
    void set(const char* name, const Variant& value) {
        setViewProperty(*shell, {{"name", "subject"}}, name, value);
    }
    // Tells whether a value is accepted. A refusal of another kind than InvalidArgument also fails
    // the test, and exceptions of other types pass through to the caller.
    bool takes(const char* name, const Variant& value) {
        try {
            set(name, value);
            return true;
        } catch (const AutomationError& error) {
            EXPECT_EQ(error.kind(), AutomationError::Kind::InvalidArgument);
            return false;
        }
    }
};

/// A panel with one property at the top level, and one below a heading.
class PanelWithProperties final : public AppPanel {
  public:
    explicit PanelWithProperties(wxWindow* parent) : AppPanel(parent, "subject") {}

    // Puts "speed" at the top level and "gear" below the "Car" heading, so that tests can show
    // whether the heading matters for finding a property by name.
    void defineProperties(quor::PropertyModel& model) override {
        add(model, "speed", speed, nullptr);
        add(model, "gear", gear, model.getOrAddCategory("car", "Car"));
    }

    int speed = 200;
    int gear = 5;

  private:
    static void add(quor::PropertyModel& model, const char* name, int& value, quor::Property* heading) {
        // The accessors hold a reference to the panel's field. Writing the property therefore
        // changes the field at once, and the panel has to outlive the model's use of it. The
        // policy covers values from 0 to 300, which includes all values used below.
        model.addProperty(
            quor::makeAccessorProperty(quor::functionAccessor([&value] { return value; },
                                                              [&value](int newValue) { value = newValue; }),
                                       std::make_shared<const quor::PropertyDescription>(name, String(name)),
                                       quor::BoundedIntPolicy(0, 300)),
            heading);
    }
};

} // namespace

TEST_F(ViewProperties, ProgramFactsNeedNoWindow) {
    EXPECT_EQ(getViewProperty(*shell, {}, "userAppDataPath").toString(),
              quor::getAppDataFolder(quor::ProgramFolder::UserData));
    EXPECT_EQ(getViewProperty(*shell, {}, "applicationTitle").toString(), String(window->GetTitle()));
    EXPECT_THROW(getViewProperty(*shell, {}, "nonsense"), AutomationError);
    EXPECT_THROW(get("nonsense"), AutomationError);
}

TEST_F(ViewProperties, GridsTellTheirCellsAndTakeWhatTheyHaveFound) {
    auto* const grid = subject(new qwx::StandardItemGrid(frame));
    for (const char* const name : {"Oil", "Fuel ", "Water", "Fuel"})
        grid->addItem(new quor::StandardModelItem(name));
    settle();
    // The search starts at row 2, so it passes over "Fuel " in row 1 and finds row 3. Without a
    // start row the same text finds row 1, which shows that the trailing space doesn't prevent a
    // match. Case does matter, as "fuel" finds nothing.
    const Variant fuel = get("gridFindText", {{"text", "Fuel"}, {"row", 2}});
    set("selection", fuel);
    EXPECT_EQ(grid->selection().rows(), std::vector{3});
    set("selection", get("gridFindText", {{"text", "Fuel"}}));
    EXPECT_EQ(grid->selection().rows(), std::vector{1});
    EXPECT_EQ(get("gridFindText", {{"text", "fuel"}}), Variant(""));
    set("selection", 2);
    EXPECT_EQ(grid->selection().rows(), std::vector{2});
    EXPECT_FALSE(takes("selection", 4));
    EXPECT_FALSE(takes("selection", "nonsense"));
    EXPECT_EQ(grid->selection().rows(), std::vector{2});

    // Without a "row" option the cell of row 0 is meant, so the distance between the tops of rows
    // 0 and 1 must be one cell height.
    EXPECT_EQ(get("cell_y", {{"row", 1}}).toInt() - get("cell_y").toInt(), get("cell_h").toInt());
    const wxRect cell(get("cell_x", {{"row", 3}}).toInt(), get("cell_y", {{"row", 3}}).toInt(), 1, 1);
    // Clicking where the properties say the cell is proves that the coordinates fit the grid's
    // own, as a wrong origin would select another row.
    click(*grid, cell.GetPosition() + wxPoint(5, 5));
    EXPECT_EQ(grid->selection().rows(), std::vector{3});
    EXPECT_TRUE(takes("expand_all", true));
}

TEST_F(ViewProperties, ControlsTakeValuesOfTheirKindAlone) {
    auto* const edit = subject(new qwx::TextEdit(frame));
    String committed;
    // The signal shows that setting the text by automation also commits it, as listeners expect
    // after input by a user.
    edit->committed.connect([&](const String& text) { committed = text; });
    set("text", "Spa");
    EXPECT_EQ(committed, "Spa");
    EXPECT_FALSE(takes("checked", true));
    EXPECT_FALSE(takes("pinned", true));
    EXPECT_FALSE(takes("expand_sidebar", true));
    // Not every property that means nothing to a text edit is refused: "float" and "path" are
    // accepted without effect, and the text stays "Spa".
    EXPECT_TRUE(takes("float", true));
    EXPECT_TRUE(takes("path", "/tmp"));
    EXPECT_FALSE(takes("current_tab_id", 1));
    EXPECT_EQ(edit->text(), "Spa");
    edit->Destroy();

    auto* const box = subject(new qwx::CheckBox(frame, "On"));
    set("checked", true);
    EXPECT_TRUE(box->GetValue());
    box->Destroy();

    auto* const number = subject(new qwx::SpinBox(frame, 0, 10, 1));
    set("value", 7);
    EXPECT_EQ(number->value(), 7);
    number->Destroy();

    auto* const file = subject(new qwx::FileBrowseEdit(frame));
    String entered;
    file->pathChanged.connect([&](const String& path) { entered = path; });
    set("path", "/tmp/spa.dbc");
    EXPECT_EQ(entered, "/tmp/spa.dbc");
}

TEST_F(ViewProperties, OneLengthChangesAndTheOthersStay) {
    // The subject sits in a plain panel without a sizer, so no layout moves or resizes it after
    // the properties are set.
    auto* const panel = new wxPanel(new wxPanel(frame));
    subject(panel);
    set("width_dp", 150);
    set("pos_y_px", 30);
    // Only the width and the y position were set. The x position of 0 and the height of 100 must
    // survive, since one changed length mustn't reset the other three.
    EXPECT_EQ(panel->GetRect(), wxRect(0, 30, 150, 100));
}

TEST_F(ViewProperties, DockedPanelsAreResizedWithTheirNeighbours) {
    auto* const panel = new AppPanel(window, "subject");
    const DockComponentPtr docked = new DockedWindow(panel, "Docked");
    ASSERT_TRUE(shell->area.add(docked, DockRight));
    settle();
    wxWindow* const holder = docked->asDockedWindow()->panelWindow();
    panel->SetName(String("inner"));
    // The name "subject" goes to the docking window around the panel, so set() resizes that one,
    // while "inner" addresses the panel inside it.
    holder->SetName(String("subject"));
    set("width_dp", 133);
    settle();
    EXPECT_EQ(holder->GetSize().x, 133);
    // Measured while the panel is docked at width 133. When the panel floats, the pages gain its
    // room, and after docking again they must have this width once more, so the floating width of
    // 222 mustn't carry over.
    const int documentWidth = shell->pages.GetSize().x;

    set("float", true);
    settle();
    set("pos_x_dp", 50);
    set("width_dp", 222);
    settle();
    EXPECT_EQ(holder->GetRect().x, 50);
    EXPECT_EQ(holder->GetSize().x, 222);
    EXPECT_GT(shell->pages.GetSize().x, documentWidth);
    set("float", false);
    settle();
    EXPECT_EQ(shell->pages.GetSize().x, documentWidth);

    // Pinning is asked of the inner panel but acts on the docked component around it: unpinned
    // means hidden automatically, pinned means docked.
    setViewProperty(*shell, {{"name", "inner"}}, "pinned", false);
    EXPECT_EQ(docked->state(), DockStateAutoHidden);
    setViewProperty(*shell, {{"name", "inner"}}, "pinned", true);
    EXPECT_EQ(docked->state(), DockStateDocked);
    EXPECT_EQ(closeWindow({{"name", "inner"}}), Variant(true));
    EXPECT_FALSE(panel->IsShownOnScreen());
    delete panel; // the layout that is stored with the window can't contain this panel
}

TEST_F(ViewProperties, PanelsTellAndTakeAllTheirProperties) {
    auto* const panel = new PanelWithProperties(frame);
    const AutomationOptions byName{{"name", "subject"}};
    // The properties arrive as JSON text in one flat map: "gear" appears beside "speed", without
    // its heading.
    const Variant all = quor::parseJsonToVariant(getViewProperties(byName).toString().toUtf8());
    EXPECT_EQ(all, Variant(quor::VariantMap{{"speed", 200}, {"gear", 5}}));
    // A null value leaves "speed" at 200, and the unknown "wings" is ignored rather than refused,
    // so "gear" is still set.
    setViewProperties(byName, {{"gear", 4}, {"speed", Variant::null()}, {"wings", 2}});
    EXPECT_EQ(panel->gear, 4);
    EXPECT_EQ(panel->speed, 200);
    // Values may also stand among the options, next to the name that finds the window.
    setViewProperties({{"name", "subject"}, {"speed", 90}}, {});
    EXPECT_EQ(panel->speed, 90);
    EXPECT_EQ(get("gear"), Variant(4));
    frame->SetName(String("frame"));
    EXPECT_THROW(getViewProperties({{"name", "frame"}}), AutomationError);
}

TEST_F(ViewProperties, TheMainWindowIsMeantWithoutAName) {
    // Both values are tried, so at least one of the two rounds has to change the state, whatever
    // it was at first.
    for (const bool isOn : {true, false}) {
        setViewProperty(*shell, {}, "expand_sidebar", isOn);
        setViewProperty(*shell, {}, "lock_sidebar", isOn);
        EXPECT_EQ(shell->pages.sidebar().isExpanded(), isOn);
        EXPECT_EQ(shell->pages.sidebar().isLocked(), isOn);
        EXPECT_EQ(getViewProperty(*shell, {{"id", window->GetId()}}, "lock_sidebar"), Variant(isOn));
    }
}

TEST_F(ViewProperties, DefaultSettingsLeaveTheUsersFileAlone) {
    UserSettings& settings = UserSettings::instance();
    settings.setValue("test/key", "user");
    // While default settings are in use, reads give the caller's default, and even a saved change
    // mustn't reach the user's values. "script" is therefore gone after switching back, and "user"
    // returns.
    setViewProperty(*shell, {}, "useDefaultSettings", true);
    EXPECT_EQ(settings.getValue("test/key", "default"), Variant("default"));
    settings.setValue("test/key", "script");
    settings.saveAll();
    setViewProperty(*shell, {}, "useDefaultSettings", false);
    EXPECT_EQ(settings.getValue("test/key", "default"), Variant("user"));
}
