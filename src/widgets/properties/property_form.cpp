#include "widgets/properties/property_form.h"

#include <algorithm>
#include <array>
#include <utility>

#include <wx/settings.h>
#include <wx/statline.h>
#include <wx/wupdlock.h>

#include "framework/base/translate.h"
#include "framework/base/value_scope.h"
#include "framework/serial/xml/xml_codec.h"
#include "widgets/actions/context_menu.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/desktop/clipboard_text.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/grid/next_row.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/drag_value_controller.h"
#include "widgets/inputs/label_selectable.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/properties/editor_binding.h"
#include "widgets/properties/form_sizer.h"
#include "widgets/properties/property_clipboard.h"
#include "widgets/properties/property_selection_dialog.h"
#include "widgets/windows/app.h"
#include "widgets/windows/destroy_later.h"
#include "widgets/windows/modal_dialogs.h"
#include "widgets/windows/text_command.h"
#include "widgets/windows/typed_text.h"
#include "widgets/windows/window_nesting.h"

namespace qwx {

using quor::Property;
using quor::translate;

namespace {

constexpr int smallestWidth = 264;
constexpr int smallestEditorWidth = 50;
constexpr int scrollStepBesideText = 8;
constexpr double labelSize = 0.95; // compared to the form's font

wxFont labelFont(wxFont font) {
    font.SetPointSize(static_cast<int>(font.GetPointSize() * labelSize));
    return font;
}

int leastLabelWidth(const wxFont& formFont) {
    return MeasureDc(labelFont(formFont)).GetTextExtent(L"Long (ish) Label").x;
}

/// Creates a label without measuring its text, as the form's sizer does that.
Label* createFormLabel(wxWindow* form, const quor::String& text, const wxFont& font) {
    auto* const label = new Label(form, text, wxST_NO_AUTORESIZE);
    label->wxControl::SetFont(
        font); // `Label::SetFont` would create a second font, only to find out whether it is underlined
    return label;
}

/// Moves the focus to the form before the window is destroyed or disabled. Otherwise the user's next keys
/// would change another field.
void leaveKeyboardToForm(const wxWindow* window) {
    if (!isInside(wxWindow::FindFocus(), window)) return;
    wxWindow* const form = window->GetParent();
    form->SetCanFocus(true);
    form->wxWindow::SetFocus();
}

void showWindow(wxWindow* window, bool shown) {
    if (!window) return;
    if (!shown) leaveKeyboardToForm(window);
    window->Show(shown);
}

/// Returns the least width of an editor. Most editors ask for more than they need.
int leastWidth(const wxWindow& editor) {
    const int enough = 85 + 3 * guiFontLineHeight();
    return std::clamp(editor.GetMinWidth(), smallestEditorWidth, enough);
}

void setLabel(wxWindow& window, const quor::String& text) {
    if (window.GetLabel() != text) window.SetLabel(text);
}

/// Destroys a window later, as one of its events may still be handled.
void discard(wxWindow* window) {
    showWindow(window, false);
    destroyLater(window);
}

/// True if the window has opened another one, such as a list or a dialog.
bool hasOpenWindow(const wxWindow& window) {
    return std::ranges::any_of(window.GetChildren(), [](const wxWindow* child) {
        return child->IsTopLevel() ? child->IsShown() : hasOpenWindow(*child);
    });
}

/// True if an editor may be waiting for the user's choice in a dialog or a menu.
bool mayWaitForUser(const wxWindow& window) {
    const std::vector<wxDialog*> dialogs = openModalDialogs();
    return gtk::openMenuArea() || (!dialogs.empty() && !isInside(&window, dialogs.back()));
}

/// True if the focused field can't use the key, which would delete or cut the shown object instead.
bool wouldRemoveOwner(const wxKeyEvent& key) {
    const int code = key.GetKeyCode();
    const bool cuts = code == 'X' && key.GetModifiers() == wxMOD_CONTROL;
    const bool deletes = (code == WXK_DELETE || code == WXK_NUMPAD_DELETE) && !key.HasAnyModifiers();
    const wxWindow* const field = wxWindow::FindFocus();
    if ((!cuts && !deletes) || !field || canRunInText(TextCommand::Cut)) return false;
    return cuts || !tableAround(*field);
}

/// Takes the next window that can be reused and shows it, or returns null.
wxWindow* takeNext(std::vector<wxWeakRef<wxWindow>>& windows) {
    if (windows.empty()) return nullptr;
    wxWindow* const next = windows.front();
    windows.erase(windows.begin());
    showWindow(next, true);
    return next;
}

} // namespace

PropertyForm::PropertyForm(wxWindow* parent)
    : ScrolledWindow(parent, wxVSCROLL | wxTAB_TRAVERSAL | wxBORDER_NONE, "panel"),
      emptyLabel(new IconLabel(this, FindThemedPng("info"), translate("No properties"))),
      lines(new FormSizer(leastLabelWidth(GetFont()))) {
    emptyLabel->SetFont(labelFont(GetFont()).Bold());
    lines->addLine(emptyLabel);
    SetSizer(lines);
    SetScrollRate(0, guiFontLineHeight() + scrollStepBesideText);
    SetExtraStyle(GetExtraStyle() | wxWS_EX_PROCESS_UI_UPDATES);
    Bind(wxEVT_UPDATE_UI, [this](wxUpdateUIEvent& event) {
        event.Skip();
        if (event.GetEventObject() == this) updateRows(); // children pass on their own events
    });
    Bind(EVT_TOOL_TIP_QUERY, &PropertyForm::onToolTipQuery, this);
    Bind(wxEVT_CONTEXT_MENU, &PropertyForm::onContextMenu, this);
    Bind(wxEVT_KILL_FOCUS, [this](wxFocusEvent& event) {
        event.Skip();
        SetCanFocus(false); // otherwise Tab would lead from each field to the form itself
    });
    Bind(wxEVT_CHAR_HOOK, [](wxKeyEvent& event) { event.Skip(!wouldRemoveOwner(event)); });
    Bind(wxEVT_KEY_DOWN, [this](wxKeyEvent& event) {
        // The form has the focus, as the focused field has been removed.
        if (event.HasAnyModifiers() || event.GetKeyCode() != WXK_TAB) return event.Skip();
        focusFirstControl();
    });
    layoutRows();
}

PropertyForm::~PropertyForm() {
    detach();
}

void PropertyForm::setObject(quor::PropertyModel* model) {
    detach();
    object = model;
    if (model) {
        model->layoutAboutToChange.connect(this, &PropertyForm::letGo);
        model->rebuilt.connect(this, [this] {
            letGo();
            showSoon();
        });
    }
    showSoon();
}

void PropertyForm::detach() {
    if (object) {
        object->layoutAboutToChange.disconnect(this);
        object->rebuilt.disconnect(this);
    }
    letGo();
}

/// Ends typing and dragging. Destroys editors without an `EditorTie`, as they may need an object that is
/// about to be destroyed.
void PropertyForm::letGo() {
    waiting.clear();
    if (IsDescendant(GetCapture())) DragValueController::endDrag();
    if (IsDescendant(FindFocus())) endTyping();
    for (Row& row : shown.rows) {
        if (!row.editor || quor::tieOf(row.editor)) continue;
        discard(row.editor);
        row.editor = nullptr;
    }
}

void PropertyForm::showSoon() {
    // Fills a new form at once, as the caller may need its size.
    if (shown.headings.empty() && !isShowing) return showNow();
    if (std::exchange(isShowPosted, true)) return;
    App::addTransientWindow(this, [this](wxEvent& event) {
        showBeforeInput(event);
        return App::Event_Skip;
    });
    App::postToMainThread(this, [this] {
        if (isShowPosted) showNow();
    });
}

/// Updates the form before a click or a key, which the user means for the present selection.
void PropertyForm::showBeforeInput(wxEvent& event) {
    const auto* const mouse = dynamic_cast<wxMouseEvent*>(&event);
    const bool isInput = mouse ? mouse->IsButton() : event.GetEventType() == wxEVT_KEY_DOWN;
    auto* const window = wxDynamicCast(event.GetEventObject(), wxWindow);
    if (isInput && !isShowing && IsDescendant(window)) showNow(window);
}

void PropertyForm::showNow(wxWindow* clicked) {
    isShowPosted = false;
    App::removeTransientWindow(this);
    const quor::ValueScope showing(isShowing, true);
    const wxWindowUpdateLocker locker(this);
    touched = clicked ? clicked : FindFocus();
    auto* const edit = dynamic_cast<TextEdit*>(FindFocus());
    const quor::String text = edit ? edit->text() : quor::String();
    Content kept = std::exchange(former, std::exchange(shown, {}));
    const bool isFirst = former.headings.empty(); // the caller may need the form's size
    const bool mayWait = mayWaitForUser(*this);
    for (Row& row : former.rows) {
        if (mayWait || (row.editor && hasOpenWindow(*row.editor))) discardRow(std::exchange(row, {}));
        row.isLeft = object && !object->findProperty(row.name);
    }
    std::ranges::move(kept.rows, std::back_inserter(former.rows));
    std::ranges::move(kept.headings, std::back_inserter(former.headings));
    std::ranges::move(kept.separators, std::back_inserter(former.separators));
    lines->Clear();
    lines->addLine(emptyLabel);
    waiting.clear();
    if (object) listLines();
    addLines(clicked || isFirst);
    touched = nullptr;
    // Selects a new text, as if the user had come by Tab.
    if (edit && FindFocus() == edit && IsDescendant(edit) && edit->text() != text) edit->SelectAll();
}

/// Adds the waiting lines. Creates only a limited number of editors at once, as more would block the window
/// for too long.
void PropertyForm::addLines(bool areAllWanted) {
    constexpr int mostAtOnce = 30;
    // The row that the user is clicking or typing in must be there when he goes on.
    const auto isTouched = [this](const Row& row) {
        return touched && row.editor && !row.isLeft && row.editor->IsDescendant(touched);
    };
    int made = 0;
    while (!waiting.empty()) {
        if (!areAllWanted && made >= mostAtOnce && std::ranges::none_of(former.rows, isTouched)) break;
        const Line line = std::move(waiting.front());
        waiting.pop_front();
        if (line.property)
            made += addRow(*line.property);
        else if (line.isSeparator)
            addSeparator();
        else
            addHeading(line.heading, line.description);
    }
    if (waiting.empty()) {
        former.rows = keepForLater(std::move(former.rows));
        isClosing = false;
    } else {
        addLinesLater();
    }
    hideFormer();
    orderWindows();
    layoutRows();
    for (const wxSizerItem* const line : lines->GetChildren())
        if (line->IsWindow())
            line->GetWindow()->GTKShowFromOnIdle(); // the toolkit would wait until it is idle
}

/// Adds more lines in the next turn of the event loop. Posts twice, as the first message may still run in the
/// present turn.
void PropertyForm::addLinesLater(bool isNextTurn) {
    App::postToMainThread(this, [this, isNextTurn] {
        if (!isNextTurn) return addLinesLater(true);
        if (!object) waiting.clear();
        if (waiting.empty() || isShowing) return;
        const quor::ValueScope showing(isShowing, true);
        const wxWindowUpdateLocker locker(this);
        touched = FindFocus();
        addLines(false);
        touched = nullptr;
    });
}

/// Hides the windows that are kept for reuse.
void PropertyForm::hideFormer() {
    for (Row& row : former.rows) {
        if (!std::exchange(row.isVisible, false)) continue;
        showWindow(row.label, false);
        showWindow(row.editor, false);
    }
    for (auto* const windows : {&former.headings, &former.separators}) {
        for (const auto& window : *windows) {
            if (shown.rows.empty())
                discard(window);
            else
                showWindow(window, false);
        }
        if (shown.rows.empty()) windows->clear();
    }
}

/// Returns the rows that are kept for reuse, as creating an editor takes far longer than showing it again.
std::vector<PropertyForm::Row> PropertyForm::keepForLater(std::vector<Row> rows) const {
    constexpr size_t mostKept = 250; // enough for a group with all kinds of gauges
    std::vector<Row> kept;
    for (Row& row : rows) {
        const bool isUseful = !isClosing && !shown.rows.empty() && row.editor && quor::tieOf(row.editor);
        if (!isUseful || kept.size() == mostKept) {
            discardRow(row);
            continue;
        }
        quor::renewTie(row.editor);
        row.isLeft = true;
        kept.push_back(std::move(row));
    }
    return kept;
}

void PropertyForm::forgetEditors() {
    for (const Row& row : std::exchange(former.rows, {})) discardRow(row);
    isClosing = true;
}

void PropertyForm::discardRow(const Row& row) {
    discard(row.label);
    discard(row.editor);
}

void PropertyForm::listLines() {
    const quor::PropertyNode& root = *object->root();
    listSection(nullptr, root);
    for (int row = 0; row < root.childCount(); ++row) {
        const quor::PropertyNode& child = *root.child(row);
        if (const auto* const category = child.value->asCategory()) listSection(category, child);
    }
}

void PropertyForm::listSection(const quor::PropertyCategory* category, const quor::PropertyNode& parent) {
    std::vector<quor::RCPtr<Property>> properties;
    for (int row = 0; row < parent.childCount(); ++row) {
        const auto& property = parent.child(row)->value;
        if (!property->isCategory()) properties.push_back(property);
    }
    if (category ? parent.childCount() == 0 : properties.empty()) return;
    const quor::String heading = category ? category->getLabel() : translate("General");
    const quor::String description = category ? category->getDescription() : quor::String();
    waiting.push_back({.heading = heading, .description = description.empty() ? heading : description});
    for (auto& property : properties) waiting.push_back({.property = std::move(property)});
    waiting.push_back({.isSeparator = true});
}

void PropertyForm::addSeparator() {
    wxWindow* separator = takeNext(former.separators);
    if (!separator) separator = new wxStaticLine(this);
    shown.separators.emplace_back(separator);
    lines->addLine(separator);
}

void PropertyForm::addHeading(const quor::String& text, const quor::String& description) {
    wxWindow* heading = takeNext(former.headings);
    if (!heading) heading = createFormLabel(this, text, labelFont(GetFont()).Bold());
    setLabel(*heading, text);
    if (heading->GetToolTipText() != description) heading->SetToolTip(description);
    shown.headings.emplace_back(heading);
    lines->addLine(heading);
}

/// Adds a property's row. Returns true if the row is new.
bool PropertyForm::addRow(Property& property) {
    Row row = takeFormerRow(property);
    wxWindow* const editor = property.createEditor({object.get(), this, false, row.editor});
    const bool isNew = !editor || editor != row.editor;
    if (isNew) {
        discardRow(row);
        row = {.editor = editor};
        if (editor) editor->SetMinSize({leastWidth(*editor), editor->GetMinHeight()});
    }
    row.property = &property;
    row.name = property.getName();
    row.editorType = &property.editorType();
    const bool labelsItself = dynamic_cast<CheckBox*>(editor) != nullptr;
    const quor::String text = labelsItself ? quor::String(" ") : property.getLabel();
    if (row.label) {
        setLabel(*row.label, text);
    } else if (!text.empty()) {
        row.label = createFormLabel(this, text, labelFont(GetFont()));
        if (editor) DragValueController::create(row.label, editor);
    }
    if (!row.label && !editor) return false;
    lines->addLine(row.label, editor);
    shown.rows.push_back(row);
    updateRow(shown.rows.back());
    return isNew;
}

/// Returns a row that can be reused, if possible one of the same property. Empty if there is none.
PropertyForm::Row PropertyForm::takeFormerRow(const Property& property) {
    const auto take = [&](const auto& isWanted) {
        const auto found = std::ranges::find_if(former.rows, [&](const Row& row) {
            return row.editor && *row.editorType == property.editorType() && isWanted(row);
        });
        return found == former.rows.end() ? Row() : std::exchange(*found, {});
    };
    Row row = take([&](const Row& each) { return each.name == property.getName(); });
    // The window that the user is clicking or typing in must not be used for another property.
    if (!row.editor)
        row = take([&](const Row& each) { return each.isLeft && !each.editor->IsDescendant(touched); });
    return row;
}

/// Makes Tab go through the rows in their order on the screen.
void PropertyForm::orderWindows() {
    wxWindow* previous = nullptr;
    for (const wxSizerItem* const line : lines->GetChildren()) {
        wxWindow* const window = line->GetWindow();
        if (previous && previous->GetNextSibling() != window) window->MoveAfterInTabOrder(previous);
        previous = window;
    }
}

// Changes while the rows are shown.

void PropertyForm::updateRows() {
    bool isNew = false;
    for (Row& row : shown.rows) isNew |= updateRow(row);
    if (isNew) layoutRows(); // at once, as rows that appear would otherwise be drawn over others
}

/// Updates a row. Returns true if it has appeared or disappeared.
bool PropertyForm::updateRow(Row& row) {
    if (!row.property) return false;
    const bool isEnabled = row.property->isEnabled();
    if (row.label) row.label->Enable(isEnabled);
    if (row.editor && !isEnabled) leaveKeyboardToForm(row.editor);
    if (row.editor) row.editor->Enable(isEnabled);
    const bool isGreyed = row.property->isValueGreyed() || !row.property->isEditable();
    if (row.editor && std::exchange(row.isGreyed, isGreyed) != isGreyed)
        row.editor->SetForegroundColour(isGreyed ? systemColour(wxSYS_COLOUR_GRAYTEXT) : wxColour());
    const bool isVisible = row.property->isVisible();
    if (std::exchange(row.isVisible, isVisible) == isVisible) return false;
    showWindow(row.label, isVisible);
    showWindow(row.editor, isVisible);
    return true;
}

void PropertyForm::layoutRows() {
    emptyLabel->Show(shown.headings.empty());
    fitMinSize();
    FitInside();
    Layout();
}

void PropertyForm::fitMinSize() {
    wxSize size(std::max(lines->CalcMin().x, smallestWidth), wxDefaultCoord);
    size.x += std::max(wxSystemSettings::GetMetric(wxSYS_VSCROLL_X, this), 0);
    if (size == GetMinSize()) return;
    SetMinSize(size);
    layoutFromTop(this);
}

bool PropertyForm::SetFont(const wxFont& font) {
    if (!ScrolledWindow::SetFont(font)) return false;
    emptyLabel->SetFont(labelFont(font).Bold());
    for (const auto& heading : shown.headings)
        if (heading) heading->SetFont(labelFont(font).Bold());
    for (const auto* const rows : {&shown.rows, &former.rows})
        for (const Row& row : *rows)
            if (row.label) row.label->SetFont(labelFont(font));
    layoutRows();
    return true;
}

void PropertyForm::focusFirstControl() {
    if (isShowPosted) showNow();
    const auto takesKeyboard = [](const Row& row) {
        return row.property && row.property->isEditable() && row.editor && row.editor->IsThisEnabled() &&
               row.editor->IsShown() && row.editor->AcceptsFocusRecursively() &&
               !dynamic_cast<LabelSelectable*>(row.editor.get());
    };
    const auto row = std::ranges::find_if(shown.rows, takesKeyboard);
    if (row != shown.rows.end()) row->editor->SetFocusFromKbd();
}

// The property under the mouse.

Property* PropertyForm::propertyAt(const wxWindow* window) const {
    while (window && window != this && window->GetParent() != this) window = window->GetParent();
    if (!window || window == this) return nullptr;
    const auto row = std::ranges::find_if(
        shown.rows, [&](const Row& row) { return row.label == window || row.editor == window; });
    return row == shown.rows.end() ? nullptr : row->property.get();
}

quor::String PropertyForm::toolTipText(const Property& property) const {
    const quor::String& description = property.getDescription();
    if (!showNamesInToolTips) return description;
    const quor::String html("<!--html-->");
    const quor::String page =
        description.StartsWith(html) ? description : html + quor::XmlCodec::escaped(description);
    return page + "<br/><br/><font size=\"2\">" + property.getName() + "</font>";
}

void PropertyForm::onToolTipQuery(QwxToolTipQueryEvent& event) {
    const Property* const property = propertyAt(event.window);
    if (property && event.window->GetToolTipText().empty()) {
        event.text = toolTipText(*property);
    } else {
        event.Skip();
    }
}

void PropertyForm::onContextMenu(wxContextMenuEvent& event) {
    // A text field that is being edited has its own menu with Cut, Copy and Paste.
    const bool isInText = event.GetEventObject() == FindFocus() && canRunInText(TextCommand::SelectAll);
    if (clipboardId.empty() || isInText) return event.Skip();
    MenuPopup menu;
    appendCopyItems(menu, propertyAt(dynamic_cast<wxWindow*>(event.GetEventObject())));
    appendPasteItem(menu);
    popUpContextMenu(*this, menu);
}

void PropertyForm::appendCopyItems(MenuPopup& menu, Property* property) {
    if (property && isCopied(*property)) {
        menu.append(translate("Copy \"%0\"").arg(property->getLabel()), [this, property] {
            setClipboardText(copiedProperties(clipboardId, std::array{property}));
        });
    } else {
        menu.append(translate("Copy Property"), {})->Enable(false);
    }
    menu.append(translate("Copy..."), [this] { copySelectedProperties(); });
}

/// Adds the item for pasting. It is enabled once the clipboard's text has arrived.
void PropertyForm::appendPasteItem(MenuPopup& menu) {
    const auto text = std::make_shared<quor::String>();
    wxMenuItem* const item = menu.append(translate("Paste"), [this, text] { pasted.emit(*text); });
    item->Enable(false);
    requestClipboardText([this, form = quor::Guard(this), menu = wxWeakRef<wxMenu>(&menu), item,
                          text](const quor::String& copied) {
        if (!form.isAlive() || !menu || !object) return;
        const std::vector<quor::String> labels = pastableProperties(copied, clipboardId, *object);
        if (labels.empty()) return;
        *text = copied;
        item->SetItemLabel(labels.size() == 1
                               ? translate("Paste \"%0\"").arg(labels.front())
                               : translate("Paste %0 Properties").arg(static_cast<int>(labels.size())));
        item->Enable(true);
    });
}

void PropertyForm::copySelectedProperties() {
    const auto selected = selectPropertiesToCopy(this, object.get(), clipboardId);
    if (!selected.empty()) setClipboardText(copiedProperties(clipboardId, selected));
}

} // namespace qwx
