/*
 * Shows a folder's path as clickable parts, and covers them with a text field when the user wants
 * to type. Painting arranges the layout, in which `onMouse` then looks up the part under the
 * pointer. Labels, menus, the drop list, suggestions and typed text can all lead to `selectPath`,
 * which sets the path and emits `pathSelected`. Workers find the folders for the suggestions and
 * the drop list; their callbacks replace the rows of a model and then update the open list.
 */
#include "widgets/files/file_address_bar.h"

#include <algorithm>

#include <wx/dcbuffer.h>
#include <wx/utils.h>

#include "framework/base/paths.h"
#include "framework/services/quick_look.h"
#include "widgets/files/address_bar_drop_window.h"
#include "widgets/files/folder_lister.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/graphics/theme.h"
#include "widgets/grid/model_traits_renderer.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/window_nesting.h"

namespace qwx {

using quor::ModelIndex;
using quor::ShellPath;
using Part = FileAddressBarPart;

namespace {

/// The colours of a highlighted part.
struct Highlight {
    wxColour border;
    wxColour frame[2][2]; ///< the colours of each half, from bottom to top
    wxColour face[2][2];
};

Highlight highlight() {
    if (isDarkTheme()) {
        const wxColour flat(51, 51, 52);
        return {{105, 105, 114}, {{flat, flat}, {flat, flat}}, {{flat, flat}, {flat, flat}}};
    }
    return {{60, 127, 177},
            {{{232, 245, 252}, {238, 249, 254}}, {{245, 251, 254}, {250, 253, 254}}},
            {{{166, 217, 244}, {189, 230, 253}}, {{215, 239, 252}, {234, 246, 253}}}};
}

void paintHalves(wxDC& dc, const wxRect& upper, const wxRect& lower, const wxColour (&colours)[2][2]) {
    dc.GradientFillLinear(upper, colours[0][0], colours[0][1], wxUP);
    dc.GradientFillLinear(lower, colours[1][0], colours[1][1], wxUP);
}

void paintHighlight(wxDC& dc, wxRect area) {
    const Highlight colours = highlight();
    dc.SetPen(colours.border);
    for (const int x : {area.GetLeft(), area.GetRight()}) dc.DrawLine(x, 0, x, area.height + 1);
    area.Deflate(1, 0);
    wxRect upper(area.x, area.y, area.width, area.height / 2);
    wxRect lower(area.x, upper.GetBottom() + 1, area.width, area.height - upper.height);
    paintHalves(dc, upper, lower, colours.frame);
    // The faces are inset by a pixel at the outer edges, so that the frame stays visible around
    // them. Where the halves meet there is no inset, as it would leave a line across the middle.
    upper = {upper.x + 1, upper.y + 1, upper.width - 2, upper.height - 1};
    lower = {lower.x + 1, lower.y, lower.width - 2, lower.height - 1};
    paintHalves(dc, upper, lower, colours.face);
}

void paintArrow(wxDC& dc, const wxRect& area, bool pointsDown) {
    constexpr int length = 4; // from the base to the tip
    constexpr int base = 7;
    const wxSize size = pointsDown ? wxSize(base, length) : wxSize(length, base);
    const wxPoint corner(area.x + (area.width - size.x) / 2, area.y + (area.height - size.y) / 2);
    dc.SetPen(*wxTRANSPARENT_PEN);
    dc.SetBrush(wxBrush(dc.GetTextForeground()));
    // The lines are 7, 5, 3 and 1 pixels long. Each starts a pixel further in, which keeps the tip
    // centred.
    for (int line = 0; line < length; ++line) {
        const int width = base - 2 * line;
        if (pointsDown)
            dc.DrawRectangle(corner.x + line, corner.y + line, width, 1);
        else
            dc.DrawRectangle(corner.x + line, corner.y + line, 1, width);
    }
}

} // namespace

FileAddressBar::FileAddressBar(wxWindow* parent)
    : Panel(parent, wxBORDER_THEME),
      edit(new TextEdit(this, {}, wxBORDER_NONE)),
      suggestionList(edit),
      suggestionWorker(listSuggestions,
                       [this](FolderList folders) {
                           suggestions.assign(std::move(folders));
                           showSuggestions();
                       }),
      dropWindow(new FileAddressBarDropWindow(this, neighbourhood)),
      neighbourhoodWorker(listFolderTree, [this](FolderList folders) {
          neighbourhood.assign(std::move(folders));
          // The folders may arrive after the user has closed the list, which must not open again
          // then.
          if (dropWindow->IsShown()) dropWindow->popup(GetScreenRect());
      }) {
    // `wxAutoBufferedPaintDC` needs this style, and `onPaint` clears the whole background itself.
    SetBackgroundStyle(wxBG_STYLE_PAINT);
    edit->Hide();
    SetCanFocus(true);
    Bind(wxEVT_PAINT, [this](wxPaintEvent&) { onPaint(); });
    Bind(wxEVT_SIZE, [this](wxSizeEvent& event) {
        event.Skip();
        placeEdit();
        Refresh();
    });
    for (const auto& type : {wxEVT_LEFT_DOWN, wxEVT_LEFT_UP, wxEVT_LEFT_DCLICK, wxEVT_MOTION,
                             wxEVT_ENTER_WINDOW, wxEVT_LEAVE_WINDOW})
        Bind(type, &FileAddressBar::onMouse, this);

    App::focusChanged().connect(this, &FileAddressBar::onFocusChanged);
    edit->Bind(wxEVT_CHAR_HOOK, [this](wxKeyEvent& event) {
        if (event.GetKeyCode() != WXK_ESCAPE) return event.Skip();
        endEdit(); // closes the text field, and not the dialog around it
    });
    edit->Bind(wxEVT_KEY_DOWN, &FileAddressBar::onEditKey, this);
    edit->edited.connect(this, &FileAddressBar::onEdited);
    edit->enterPressed.connect(this, [this](const quor::String& text) { goTo(text); });

    suggestionList.setModel(&suggestions);
    suggestionList.setCellRenderer(new ModelTraitsRenderer(suggestions));
    suggestionList.selectsAtOnce = false; // so that Enter takes the typed text
    suggestionList.accepted.connect(
        this, [this](const ModelIndex& index) { goTo(suggestions.rowAt(index).path.getFileSystemPath()); });
    suggestionList.currentChanged.connect(this, [this] {
        const ModelIndex current = suggestionList.currentSuggestion();
        if (!suggestions.isValid(current)) return;
        // Changes only the shown text, and not the committed one.
        edit->ChangeValue(suggestions.rowAt(current).path.getFileSystemPath());
        edit->SetInsertionPointEnd();
    });
    dropWindow->activated.connect(
        this, [this](const ModelIndex& index) { selectPath(neighbourhood.rowAt(index).path); });
    setPath(ShellPath::top());
}

// Doesn't emit `pathSelected`, so a caller that sets the path gets no signal back. `hovered` and
// `pressed` are reset because their indexes refer to the folders of the old path.
void FileAddressBar::setPath(const ShellPath& path) {
    currentPath = path;
    icon = desktopIcon(path.getIconName());
    layout.setPath(path);
    hovered = {};
    pressed.reset();
    Refresh();
    endEdit();
}

// Takes the path by value, as it may belong to a segment of the layout. `setPath` clears the
// segments, so a reference would dangle before the signal is emitted.
void FileAddressBar::selectPath(ShellPath path) {
    setPath(path);
    pathSelected.emit(path);
}

/// Goes to the folder that the user has typed. For a file, goes to the file's folder.
void FileAddressBar::goTo(const quor::String& text) {
    const quor::String path = quor::localPathFromText(text);
    const auto look = quor::isAbsolutePath(path) ? quor::lookQuickly(path) : quor::QuickLook();
    const ShellPath place = look.finds ? ShellPath::at(path) : ShellPath();
    const ShellPath folder = (look.findsFolder ? place : place.parent()).rebase(currentPath);
    // Both branches close the text field, as `selectPath` does it through `setPath`. Typing the
    // current folder again emits no signal.
    if (folder.isValid() && folder != currentPath) {
        selectPath(folder);
    } else {
        endEdit();
    }
}

wxSize FileAddressBar::DoGetBestSize() const {
    return {150, guiFontLineHeight() + 8};
}

// Showing the path.

void FileAddressBar::onPaint() {
    wxAutoBufferedPaintDC dc(this);
    dc.SetFont(GetFont());
    dc.SetTextForeground(systemColour(wxSYS_COLOUR_WINDOWTEXT));
    dc.SetBackground(wxBrush(systemColour(wxSYS_COLOUR_WINDOW)));
    dc.Clear();
    // The segments are placed here because measuring needs the font of the device context. From
    // `setPath` until the next paint their x is -1, and `hitTest` finds no label or arrow.
    layout.arrange(GetClientSize(), [&](const quor::String& text) { return dc.GetTextExtent(text).x; });

    const wxBitmap bitmap = icon.getBitmap(this);
    if (bitmap.IsOk()) dc.DrawBitmap(bitmap, 1, (GetClientSize().y - icon.bitmapSize(this).y) / 2, true);
    paintPart(dc, {Part::DropButton});
    paintPart(dc, {Part::RootArrow});
    for (int segment = 0; segment < int(layout.segments().size()); ++segment) {
        if (layout.segments()[segment].x < 0) continue;
        paintPart(dc, {Part::Label, segment});
        paintPart(dc, {Part::Arrow, segment});
    }
}

void FileAddressBar::paintPart(wxDC& dc, const Part& part) const {
    const wxRect area = layout.areaOf(part);
    // A folder's label and arrow are highlighted together, as only their segments are compared.
    // The other parts share the segment -1 and need the full comparison; otherwise the icon would
    // highlight the root arrow too.
    const auto isSame = [&](const Part& other) {
        return part.segment < 0 ? part == other : part.segment == other.segment;
    };
    if (isSame(hovered) || isSame(active)) paintHighlight(dc, area);
    if (part.kind == Part::Label) {
        const quor::String& label = layout.segments()[part.segment].label;
        dc.DrawText(label, area.x + 4, (area.height - dc.GetCharHeight()) / 2);
    } else {
        paintArrow(dc, area, part.kind == Part::DropButton);
    }
}

void FileAddressBar::onMouse(wxMouseEvent& event) {
    const Part part = event.Leaving() ? Part() : layout.hitTest(event.GetPosition());
    if (!event.LeftIsDown()) hovered = part;
    Refresh();
    if (event.Leaving()) return;
    const bool isPress = event.LeftDown() || event.LeftDClick();
    if (isPress) pressed = part;
    // Press and release must hit the same part: pressing label 1 and releasing on label 2 is no
    // click. The exchange also forgets the press in that case.
    const bool isClick = event.LeftUp() && std::exchange(pressed, {}) == part;

    const bool hasMenu = part.kind == Part::RootArrow || part.segment >= 0;
    // A folder's arrow opens its menu on the press, but the root arrow on the release.
    const bool opensMenu = part.kind == Part::Arrow ? isPress : part.kind == Part::RootArrow && isClick;
    // While a menu is open, moving to another folder or to the root arrow switches to the menu
    // there. A click on another folder's label still selects that folder.
    const bool isNeighbour = hasMenu && isMenuOpen() && part.segment != active.segment;
    if (opensMenu || (isNeighbour && !isClick)) {
        showMenu(part);
    } else if (isClick) {
        onPartClicked(part);
    }
}

// The release on a folder's arrow gets here too and does nothing, as the press has already gone to
// `showMenu`.
void FileAddressBar::onPartClicked(const Part& part) {
    if (part.kind == Part::Label) {
        selectPath(layout.segments()[part.segment].path);
    } else if (part.kind == Part::DropButton) {
        showDropList();
    } else if (part.kind == Part::Icon || part.kind == Part::None) {
        beginEdit();
    }
}

/// Opens the menu of the folders in a segment or in the top item.
void FileAddressBar::showMenu(const Part& part) {
    constexpr int mostRows = 12;
    constexpr int width = 268;
    if (isMenuOpen()) menu->dismiss();
    const bool isRoot = part.kind == Part::RootArrow;
    FolderList folders;
    {
        const wxBusyCursor busy;
        folders = listSubFolders(isRoot ? ShellPath::top() : layout.segments()[part.segment].path);
    }
    if (folders.empty()) return;
    menu = new ScrolledMenu(this);
    menu->setDestroyOnClose();
    for (const FileAddressBarItem& folder : folders) {
        // Each action keeps its own copy of the path, as `folders` ends with this method while the
        // menu is still open.
        menu->addItem(folder.name, desktopIcon(folder.iconName).getBitmap(this),
                      [this, path = folder.path] { selectPath(path); });
    }
    menu->dismissed.connect(this, [this] {
        active = {};
        Refresh();
    });
    const int x = isRoot ? layout.areaOf(part).x : layout.segments()[part.segment].x;
    menu->popup({ClientToScreen(wxPoint(x, 0)), wxSize(width, GetClientSize().y)}, mostRows);
    active = part;
    Refresh();
}

// Typing a path.

void FileAddressBar::beginEdit() {
    edit->Show();
    edit->setText(currentPath.getFileSystemPath());
    edit->SetFocus();
    edit->SetInsertionPointEnd();
    edit->SelectAll();
}

void FileAddressBar::endEdit() {
    if (!edit->IsShown()) return;
    suggestionList.close();
    // Keeps the focus in the bar, as otherwise no window would get any keys.
    if (edit->HasFocus() || !FindFocus()) SetFocusIgnoringChildren();
    // The field is hidden only after the focus has moved, so that the toolkit doesn't have to find
    // another window for the focus.
    edit->Hide();
    Refresh();
}

void FileAddressBar::placeEdit() {
    const wxSize size = GetClientSize();
    // The root arrow has a fixed place, so this works before the first `arrange`. In a bar of 200
    // pixels, the field starts at 19 and is 200 - 19 - 15 = 166 wide, which leaves the drop button
    // free.
    const int left = layout.areaOf({Part::RootArrow}).x;
    edit->SetSize(left, 2, std::max(size.x - left - 15, 0), std::max(size.y - 2, 0));
}

// Closes the field when the focus leaves the bar. When `endEdit` moves the focus from the field to
// the bar, `last` is inside the bar, so the field doesn't open again.
void FileAddressBar::onFocusChanged(wxWindow* last, wxWindow* focused) {
    if (edit->IsShown()) {
        if (!isInside(focused, this)) endEdit();
    } else if (focused == this && last && !isInside(last, this)) {
        beginEdit(); // the focus came by the keyboard, as a click doesn't set it
    }
}

/// Passes keys to the suggestions. Enter takes the typed text, unless a suggestion is selected.
void FileAddressBar::onEditKey(wxKeyEvent& event) {
    const bool isEnter = event.GetKeyCode() == WXK_RETURN || event.GetKeyCode() == WXK_NUMPAD_ENTER;
    if (isEnter && suggestionList.currentSuggestion().isNull()) {
        event.Skip();
    } else {
        suggestionList.onKeyDown(event);
    }
}

void FileAddressBar::onEdited(const quor::String& text) {
    if (text == currentPath.getDisplayPathAddressBar()) return;
    suggestionWorker.request(text);
    // Shows the present suggestions for the new text at once; the worker's callback does it again
    // with the new ones.
    showSuggestions();
}

void FileAddressBar::showSuggestions() {
    if (edit->IsShown()) suggestionList.showSuggestions(edit->text(), GetScreenRect());
}

// The list of folders nearby.

void FileAddressBar::showDropList() {
    // The old rows may belong to another path, so they go first. The list opens empty, with the
    // height of one row, and the worker's callback calls `popup` again to fit it to the folders.
    neighbourhood.clear();
    dropWindow->popup(GetScreenRect());
    neighbourhoodWorker.request(currentPath);
}

} // namespace qwx
