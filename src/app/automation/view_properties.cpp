/*
 * Reads and changes named properties of windows for automation scripts. A read asks for facts
 * about the program first, then for values that a panel defines, then for the state of the sidebar
 * or of a grid. A write tries the sidebar if the window is the main one, and then a table of
 * setters, where the order of rows matters. A name that nothing accepts ends in an
 * `AutomationError`. The functions for whole panels go through the panel's property model instead,
 * as JSON or as a map of values. Frames that belong to the docking system are moved and resized
 * through that system.
 */
#include "app/automation/view_properties.h"

#include <wx/checkbox.h>
#include <wx/textentry.h>
#include <wx/toplevel.h>

#include "app/automation/automation_windows.h"
#include "app/settings/preferences_dialog.h"
#include "app/settings/user_settings.h"
#include "app/shell/config_page_sidebar.h"
#include "app/shell/configure_tab.h"
#include "app/shell/shell.h"
#include "docking/dock_splitter.h"
#include "docking/docked_window.h"
#include "docking/main_dock_panel.h"
#include "exchange/browse_setup_dialog.h"
#include "framework/base/paths.h"
#include "framework/serial/json/json_writer.h"
#include "framework/services/known_folders.h"
#include "framework/services/temporary_files.h"
#include "widgets/buttons/bitmap_toggle_button.h"
#include "widgets/dialogs/file_browse_edit.h"
#include "widgets/frames/frame.h"
#include "widgets/graphics/display_scale.h"
#include "widgets/grid/tree_grid.h"
#include "widgets/inputs/combo_box.h"
#include "widgets/inputs/spin_box.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/page_container.h"
#include "widgets/properties/property_model.h"
#include "widgets/tabs/tab_control.h"

using quor::String;
using quor::translate;
using quor::Variant;

namespace {

// One message covers both causes, because a setter that returns false doesn't tell whether the
// name, the class of the window or the value was at fault. As this never returns,
// `getViewProperty` can end with it and needs no value to return.
[[noreturn]] void refuse(const String& name) {
    throw AutomationError(AutomationError::Kind::InvalidArgument,
                          translate("The window has no property \"%0\", or the value is wrong.").arg(name));
}

int readNumber(const AutomationOptions& options, const char* name) {
    return readVariantOption(options, name).toInt();
}

// Facts about the program

std::optional<Variant> programFact(const Shell& shell, const String& name) {
    using enum quor::ProgramFolder;
    // These names are answered before any window is looked up, so a script can ask for them
    // without naming one. They also hide a window's property of the same name.
    if (name == "applicationDpiPercent") return int64_t{qwx::dpiScalePercent(&shell.window)};
    if (name == "userDocsPath") return quor::getAppDataFolder(Documents);
    if (name == "userAppDataPath") return quor::getAppDataFolder(UserData);
    if (name == "commonAppDataPath") return quor::getAppDataFolder(SharedData);
    if (name == "applicationTitle") return String(shell.window.GetTitle());
    return std::nullopt;
}

// Grids

/// Returns the cell's place in the grid's window, which also contains the headers.
wxRect cellArea(const qwx::AbstractGrid& grid, const AutomationOptions& options) {
    wxRect cell = grid.cellClientRect(readNumber(options, "row"), readNumber(options, "col"));
    // The grid gives the cell's place inside its viewport, and the viewport lies beside or below
    // the headers. With the viewport at (40, 20), a cell at (0, 0) is reported at (40, 20).
    cell.Offset(grid.viewport().GetPosition());
    return cell;
}

/// Returns the first cell with the options' text as a selection; empty if there is none.
String findGridText(const qwx::AbstractGrid& grid, const AutomationOptions& options) {
    const String text = readStringOption(options, "text");
    const int column = readNumber(options, "col");
    // The option "row" is where the search begins, so a script can go on after a match by passing
    // the next row; a negative row counts as 0. The check of the model ends the loop for a grid
    // without one, which also guards the dereference in the body.
    for (int row = std::max(readNumber(options, "row"), 0); row < grid.rowCount() && grid.model(); ++row) {
        // Only the cell's text is trimmed, so the wanted text has to come without outer blanks.
        if (String::fromTrimmed(grid.cellText(row, column)) == text)
            return quor::ModelSelection(grid.indexOf(row, column)).toJson(*grid.model());
    }
    return {};
}

// A whole number selects that row. Any other value is read as a selection in JSON, the form that
// `findGridText` returns, so a script can pass on what it has found. Returning false leaves the
// grid's selection as it was.
bool selectInGrid(qwx::AbstractGrid& grid, const Variant& value) {
    using enum Variant::Type;
    quor::ModelSelection selection;
    // Numbers with a fraction type are no row numbers, so they take the way of JSON text.
    if (value.isNumber() && value.type() != Double && value.type() != Float) {
        const int row = value.toInt();
        if (row < 0 || row >= grid.rowCount()) return false;
        // A row is selected as a range from its first to its last column.
        selection.selectRange(grid.indexOf(row, 0), grid.indexOf(row, grid.columnCount() - 1), grid.model());
    } else if (!selection.fromJson(value.toString().toUtf8(), grid.model()).ok) {
        return false;
    }
    grid.setSelection(selection);
    return true;
}

// Place and size

/// Returns the docked window that has this frame, or null.
DockedWindow* findByFrame(const wxWindow& frame, const std::vector<DockComponent*>& components) {
    // Searches depth first: each component is checked itself, then the components inside it.
    // Windows are compared by address, so a control inside a docked frame doesn't count as that
    // frame.
    for (DockComponent* const component : components) {
        DockedWindow* const docked = component->asDockedWindow();
        if (docked && docked->panelWindow() == &frame) return docked;
        if (DockedWindow* const inner = findByFrame(frame, component->children())) return inner;
    }
    return nullptr;
}

// Looks through the components of all dock panels, and gives null for a window that isn't the
// frame of a docked window.
DockedWindow* findByFrame(const wxWindow& frame) {
    for (DockPanel* const panel : DockPanel::all())
        if (DockedWindow* const docked = findByFrame(frame, panel->children())) return docked;
    return nullptr;
}

/// Resizes a docked window by moving the nearest splitter for this direction.
void resizeDocked(DockComponent& component, DockSplit direction, int length) {
    // Climbs from the component towards the root. `child` is the branch that the climb came from,
    // so at the splitter it tells which side holds the component, however deeply it is nested.
    // Without a fitting splitter nothing changes.
    for (DockComponent* child = &component; DockComponent* const parent = child->parent(); child = parent) {
        auto* const splitter = dynamic_cast<DockSplitter*>(parent);
        // A splitter with fewer than two children has no second side that could give or take
        // space.
        if (!splitter || splitter->orientation() != direction || splitter->children().size() < 2) continue;
        // The total stays the same, so the neighbour gets the rest. With sizes 300 and 500, a
        // length of 200 for the second side leaves 600 for the first.
        const int other = splitter->firstSize() + splitter->secondSize() - length;
        const bool isFirst = splitter->children().front() == child;
        return splitter->setSizes(isFirst ? length : other, isFirst ? other : length,
                                  DockLayoutMode::SashMoved);
    }
}

// Three cases: a window outside the docking system is moved directly, a docked one changes its
// size through splitters, and a floating one gets its place through the docking layout.
void place(wxWindow& window, const wxRect& area) {
    DockedWindow* const docked = findByFrame(window);
    if (!docked) {
        // Compared before `SetSize`, which changes the size. A mere move leaves the children where
        // they are in the window, so it needs no new layout.
        const bool isResized = area.GetSize() != window.GetSize();
        window.SetSize(area);
        if (isResized) window.Layout();
    } else if (docked->isDocked()) {
        // Only width and height count here, since the layout decides where a docked window lies; a
        // new position has no effect. A length that is already right doesn't touch its splitter.
        if (area.width != window.GetSize().x) resizeDocked(*docked, DockSplit::SideBySide, area.width);
        if (area.height != window.GetSize().y) resizeDocked(*docked, DockSplit::Stacked, area.height);
    } else {
        docked->setRect(area);
        docked->applyLayout();
    }
}

// The layout is applied right after the change of state, and only then is a floating window
// brought to the front.
void setFloating(DockedWindow& docked, bool floats) {
    docked.setState(floats ? DockStateFloating : DockStateDocked);
    docked.dockPanel()->applyLayout();
    if (floats) docked.panelWindow()->Raise();
}

// Setters

using Setter = std::function<bool(wxWindow& window, const Variant& value)>;

/// Makes a setter for windows of one class. Other windows are left to the next setter of the same name.
template <class Window, class Function>
Setter on(Function set) {
    // A window of another class gives false, which sends `setViewProperty` on to the next row. A
    // combo box, for example, fails the grid's row for "selection" and reaches its own.
    return [set](wxWindow& window, const Variant& value) {
        auto* const target = dynamic_cast<Window*>(&window);
        if (!target) return false;
        // A function that returns bool can refuse a value. One that returns nothing counts as
        // having accepted it.
        if constexpr (std::is_same_v<bool, std::invoke_result_t<Function, Window&, const Variant&>>) {
            return set(*target, value);
        } else {
            set(*target, value);
            return true;
        }
    };
}

/// Does nothing. Used as the last setter of a name, for all other windows.
bool ignore(wxWindow&, const Variant&) {
    return true;
}

// The unit of the position depends on the window: pixels for a grid, scroll units for a
// `wxScrollHelper`, and the scroll bar's own position for other windows.
Setter scroll(int direction) {
    return [direction](wxWindow& window, const Variant& value) {
        const int position = value.toInt();
        const bool isHorizontal = direction == wxHORIZONTAL;
        if (auto* const grid = dynamic_cast<qwx::AbstractGrid*>(&window)) {
            // The grid takes both coordinates at once, so the one that shouldn't change is read
            // first and passed back.
            const wxPoint origin = grid->viewOriginPixels();
            grid->scrollToPixels(isHorizontal ? wxPoint(position, origin.y) : wxPoint(origin.x, position));
        } else if (auto* const scrolled = dynamic_cast<wxScrollHelper*>(&window)) {
            // For the toolkit, -1 means that this direction stays as it is.
            scrolled->Scroll(isHorizontal ? position : -1, isHorizontal ? -1 : position);
        } else {
            window.SetScrollPos(direction, position);
        }
        window.Refresh();
        // Paints now instead of waiting for the event loop, so that the new position is on the
        // screen when the script goes on.
        window.Update();
        return true;
    };
}

/// Returns a setter of a window's position or size, in pixels or in the toolkit's unit.
Setter setLength(int wxRect::* length, bool isInPixels) {
    // The pointer to member picks x, y, width or height, and the other three keep their present
    // values. `place` then gets the whole rectangle.
    return [=](wxWindow& window, const Variant& value) {
        wxRect area = window.GetRect();
        // At a scale of 150 percent, 300 pixels become 200 units. The division drops the fraction:
        // 100 pixels become 66.
        area.*length = isInPixels ? value.toInt() * 100 / qwx::dpiScalePercent(&window) : value.toInt();
        place(window, area);
        return true;
    };
}

// True switches the settings to a temporary file, false to the usual path. The window isn't used,
// so any window will do.
void useDefaultSettings(wxWindow&, const Variant& value) {
    UserSettings::instance().changeFile(value.toBool() ? quor::temporaryFileName("settings.xml")
                                                       : quor::Settings::defaultSettingsPath());
}

/// Changes the text as if the user had typed it.
void enterText(wxTextEntryBase& entry, const Variant& value) {
    auto* const edit = dynamic_cast<qwx::TextEdit*>(&entry);
    if (!edit) return entry.SetValue(value.toString());
    // Calls the plain text control's function by its class, past any override in `TextEdit`.
    // `Validate` has to follow, as it works on the text that is now in the control.
    edit->wxTextCtrl::SetValue(value.toString());
    edit->Validate();
}

// The path must be set before `commit`, which would otherwise take up the old one.
void enterPath(qwx::FileBrowseEdit& edit, const Variant& value) {
    edit.setPath(value.toString());
    edit.commit();
}

// Only fills in the dialog. The path "/data/a.txt" gives the folder "/data" and the name "a.txt".
void offerPath(qwx::FileDialog& dialog, const Variant& value) {
    dialog.SetDirectory(quor::parentPath(value.toString()));
    dialog.SetFilename(quor::fileName(value.toString()));
}

// Throws instead of returning false, so an unknown id ends the call with its own message and no
// further rows are tried.
wxWindow& windowOfId(const Variant& id) {
    if (wxWindow* const found = wxWindow::FindWindowById(id.toInt())) return *found;
    throw AutomationError(AutomationError::Kind::InvalidArgument,
                          translate("There is no window %0.").arg(id.toInt()));
}

// The id is looked up first, so an unknown one throws whatever the window is. A window that is no
// container of tabs or pages stays unchanged, and the call still counts as done.
void showTab(wxWindow& window, const Variant& id) {
    wxWindow& page = windowOfId(id);
    if (auto* const tabs = dynamic_cast<qwx::TabControl*>(&window)) tabs->selectPage(&page);
    if (auto* const pages = dynamic_cast<qwx::PageContainer*>(&window)) pages->showPage(&page);
}

void showPreferences(wxWindow& window, const Variant& id) {
    const wxWindow& page = windowOfId(id);
    if (auto* const dialog = dynamic_cast<PreferencesDialog*>(&window)) dialog->selectPage(page);
}

// One row of the table. Several rows may share a name, each for another class of window.
struct ViewProperty {
    const char* name;
    Setter set;
};

/// Returns the table of setters. The first row that has the property's name and accepts the window sets the
/// value.
const std::vector<ViewProperty>& viewProperties() {
    using V = const Variant&;
    // Built at the first call and then kept. Rows with `ignore` have to stand last for their name:
    // they accept any window, so later rows of that name would never be reached.
    static const std::vector<ViewProperty> table{
        {"pinned", on<AppPanel>([](AppPanel& panel, V value) {
             // Pinned is the opposite of hiding automatically, hence the negation. A panel outside
             // the docking system is left alone.
             if (DockedWindow* const docked = panel.dockedWindow()) docked->setAutoHide(!value.toBool());
         })},
        {"useDefaultSettings", on<wxWindow>(useDefaultSettings)},
        {"selection", on<qwx::AbstractGrid>(selectInGrid)},
        {"selection", on<qwx::ComboBox>([](qwx::ComboBox& box, V value) {
             // A combo box is set by index. A text such as "3" is refused, even if it could be
             // read as a number.
             if (value.isNumber()) box.setSelection(value.toInt());
             return value.isNumber();
         })},
        {"expand_all", on<qwx::AbstractTreeGrid>([](qwx::AbstractTreeGrid& grid, V value) {
             grid.setAllExpanded(value.toBool());
         })},
        {"expand_all", ignore},
        {"scroll_x", scroll(wxHORIZONTAL)},
        {"scroll_y", scroll(wxVERTICAL)},
        {"text", on<wxTextEntryBase>(enterText)},
        {"checked", on<wxCheckBoxBase>([](wxCheckBoxBase& box, V value) { box.SetValue(value.toBool()); })},
        {"checked", on<qwx::BitmapToggleButton>(
                        [](qwx::BitmapToggleButton& button, V value) { button.selectByKey(value.toInt()); })},
        {"maximized",
         on<wxTopLevelWindow>([](wxTopLevelWindow& window, V value) { window.Maximize(value.toBool()); })},
        {"width_dp", setLength(&wxRect::width, false)},
        {"height_dp", setLength(&wxRect::height, false)},
        {"pos_x_dp", setLength(&wxRect::x, false)},
        {"pos_y_dp", setLength(&wxRect::y, false)},
        {"width_px", setLength(&wxRect::width, true)},
        {"height_px", setLength(&wxRect::height, true)},
        {"pos_x_px", setLength(&wxRect::x, true)},
        {"pos_y_px", setLength(&wxRect::y, true)},
        {"float", on<wxWindow>([](wxWindow& window, V value) {
             // A window that isn't a docking frame stays as it is, without an error.
             if (DockedWindow* const docked = findByFrame(window)) setFloating(*docked, value.toBool());
         })},
        {"path",
         on<BrowseSetupDialog>([](BrowseSetupDialog& dialog, V value) { dialog.setPath(value.toString()); })},
        {"path", on<qwx::FileBrowseEdit>(enterPath)},
        {"path", on<qwx::FileDialog>(offerPath)},
        {"path", ignore},
        {"name_filter", on<BrowseSetupDialog>([](BrowseSetupDialog& dialog, V value) {
             dialog.setNameFilter(value.toString());
         })},
        {"name_filter", ignore},
        {"current_tab_id", on<wxWindow>(showTab)},
        {"preferences_page_id", on<wxWindow>(showPreferences)},
        {"value", on<qwx::SpinBox>([](qwx::SpinBox& box, V value) { box.setValue(value.toInt()); })},
    };
    return table;
}

/// Returns false if the sidebar has no property of this name.
bool setSidebarState(ConfigPageSidebar& sidebar, const String& name, const Variant& value) {
    if (name == "expand_sidebar") {
        sidebar.setExpanded(value.toBool());
    } else if (name == "lock_sidebar") {
        sidebar.setLocked(value.toBool());
    } else {
        // Lets `setViewProperty` go on to the table, where the main window has properties such as
        // "maximized".
        return false;
    }
    return true;
}

// Reading

std::optional<Variant> sidebarState(const ConfigPageSidebar& sidebar, const String& name) {
    if (name == "expand_sidebar") return sidebar.isExpanded();
    if (name == "lock_sidebar") return sidebar.isLocked();
    return std::nullopt;
}

std::optional<Variant> gridState(const qwx::AbstractGrid& grid, const AutomationOptions& options,
                                 const String& name) {
    // The options "row" and "col" are read only after a name has matched, so other names don't
    // need them.
    if (name == "cell_x") return int64_t{cellArea(grid, options).x};
    if (name == "cell_y") return int64_t{cellArea(grid, options).y};
    if (name == "cell_w") return int64_t{cellArea(grid, options).width};
    if (name == "cell_h") return int64_t{cellArea(grid, options).height};
    if (name == "gridFindText") return findGridText(grid, options);
    return std::nullopt;
}

// The panel fills a model that lives only in this call, so the value is taken out before the
// function returns.
std::optional<Variant> panelProperty(AppPanel& panel, const String& name) {
    quor::PropertyModel model;
    panel.defineProperties(model);
    const quor::Property* const property = model.findProperty(name);
    return property ? std::optional(property->getVariant()) : std::nullopt;
}

std::optional<Variant> windowState(const Shell& shell, wxWindow& window, const AutomationOptions& options,
                                   const String& name) {
    // What a panel defines itself goes first. If it doesn't know the name, the checks below still
    // get their turn.
    if (auto* const panel = dynamic_cast<AppPanel*>(&window))
        if (std::optional<Variant> value = panelProperty(*panel, name)) return value;
    // For the main window, the sidebar's answer is final, even if it is empty.
    if (&window == &shell.window) return sidebarState(shell.pages.sidebar(), name);
    const auto* const grid = dynamic_cast<qwx::AbstractGrid*>(&window);
    return grid ? gridState(*grid, options, name) : std::nullopt;
}

// All properties of a panel

AppPanel& requirePanel(const AutomationOptions& options) {
    if (auto* const panel = dynamic_cast<AppPanel*>(&requireAutomationWindow(options))) return *panel;
    throw AutomationError(AutomationError::Kind::InvalidArgument,
                          translate("The window is no panel with properties."));
}

/// Visits the properties at the top level, and those below headings there.
void visitProperties(AppPanel& panel, const std::function<void(quor::Property&)>& visit) {
    quor::PropertyModel model;
    panel.defineProperties(model);
    for (int row = 0; row < model.rowCount(); ++row) {
        const quor::ModelIndex top = model.index(row, 0);
        // A row with children is a heading and isn't visited itself. The model ends with this
        // function, so visitors mustn't keep the reference.
        if (!model.hasChildren(top)) visit(*model.propertyAt(top));
        for (int child = 0; child < model.rowCount(top); ++child)
            visit(*model.propertyAt(model.index(child, 0, top)));
    }
}

void writeValue(quor::JsonWriter& json, const Variant& value) {
    using enum Variant::Type;
    // Booleans are written as 1 or 0. `UInt64` has its own case because its upper half doesn't fit
    // into a signed number. Types without a case are written as text.
    switch (value.type()) {
        case Bool:
        case Int:
        case UInt:
        case Int64:
            json.value(value.toInt64());
            break;
        case UInt64:
            json.value(value.toUInt64());
            break;
        case Double:
        case Float:
            json.value(value.toDouble());
            break;
        default:
            json.value(value.toString());
    }
}

} // namespace

Variant getViewProperty(const Shell& shell, const AutomationOptions& options, const String& name) {
    if (std::optional<Variant> fact = programFact(shell, name)) return *fact;
    if (std::optional<Variant> state = windowState(shell, requireAutomationWindow(options), options, name))
        return *state;
    refuse(name);
}

void setViewProperty(const Shell& shell, const AutomationOptions& options, const String& name,
                     const Variant& value) {
    // Stays in force until the function returns, so the flags from the options also cover what a
    // setter sets off.
    const quor::FileHandlingScope files(readFileHandlingFlags(options));
    wxWindow& window = requireAutomationWindow(options, &shell.window);
    if (&window == &shell.window && setSidebarState(shell.pages.sidebar(), name, value)) return;
    // A row with the right name that returns false doesn't end the search; a later row may still
    // accept the window or the value.
    for (const ViewProperty& property : viewProperties())
        if (name == property.name && property.set(window, value)) return;
    refuse(name);
}

Variant getViewProperties(const AutomationOptions& options) {
    std::string text;
    // The writer appends to `text`, so the object must be closed before the text is returned.
    quor::JsonWriter json(text, quor::JsonWriter::Layout::Indented);
    json.beginObject();
    visitProperties(requirePanel(options), [&](const quor::Property& property) {
        json.key(property.getName().toUtf8());
        writeValue(json, property.getVariant());
    });
    json.endObject();
    return String(text);
}

void setViewProperties(const AutomationOptions& options, const AutomationOptions& values) {
    // `insert` keeps existing entries, so the values win over the options. With "speed" 5 in
    // `values` and 3 in `options`, the panel gets 5.
    AutomationOptions all = values;
    all.insert(options.begin(), options.end());
    // In the options, these names say which window is meant. Without this step, a panel's property
    // called "name" would be overwritten with the window's name. If they come in `values`, they
    // are meant as properties and stay.
    for (const char* const windowName : {"id", "label", "name"})
        if (!values.contains(windowName)) all.erase(windowName);
    visitProperties(requirePanel(options), [&](quor::Property& property) {
        const auto value = all.find(property.getName());
        // Empty and null values leave the property unchanged, and names that the panel doesn't
        // have are passed over without an error.
        if (value != all.end() && !value->second.isEmpty() && !value->second.isNull())
            property.setVariant(value->second);
    });
}

// The lists name just the arguments that a script passes, in the order of the function's
// parameters. The `Shell` that some functions take first isn't among them.
std::vector<AutomationMember> viewMembers() {
    using Member = AutomationMember;
    return {
        Member::method("SetProperties", {"options", "props"}, setViewProperties, "Set view properties"),
        Member::method("GetProperties", {"options"}, getViewProperties, "Get view properties"),
        Member::method("SetProperty", {"options", "name", "value"}, setViewProperty, "Set a view property"),
        Member::method("GetProperty", {"options", "name"}, getViewProperty, "Get a view property"),
    };
}
