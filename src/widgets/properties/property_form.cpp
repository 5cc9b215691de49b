#include "widgets/properties/property_form.h"

#include <algorithm>
#include <array>
#include <utility>

#include <wx/recguard.h>
#include <wx/settings.h>
#include <wx/statline.h>
#include <wx/wupdlock.h>

#include "framework/base/translate.h"
#include "framework/serial/xml/xml_codec.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/desktop/clipboard_text.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/drag_value_controller.h"
#include "widgets/inputs/label_selectable.h"
#include "widgets/properties/form_sizer.h"
#include "widgets/properties/property_clipboard.h"
#include "widgets/properties/property_selection_dialog.h"
#include "widgets/windows/app.h"
#include "widgets/windows/destroy_later.h"

namespace qwx {

using quor::Property;
using quor::translate;

namespace {

constexpr int smallestWidth = 264;
constexpr int smallestEditorWidth = 50;
constexpr int scrollStepBesideText = 8;
constexpr double labelSize = 0.95; // of the form's font

wxFont labelFont(wxFont font) {
    font.SetPointSize(static_cast<int>(font.GetPointSize() * labelSize));
    return font;
}

int leastLabelWidth(const wxFont& formFont) {
    return MeasureDc(labelFont(formFont)).GetTextExtent(L"Long (ish) Label").x;
}

/// The form's sizer measures it, and nobody else has to.
Label* createFormLabel(wxWindow* form, const quor::String& text, const wxFont& font) {
    auto* const label = new Label(form, text, wxST_NO_AUTORESIZE);
    label->wxControl::SetFont(
        font); // a label's own builds a second one, only to see whether that is underlined
    return label;
}

void showWindow(wxWindow* window, bool shown) {
    if (window) window->Show(shown);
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
        if (event.GetEventObject() == this) updateRows(); // children pass on their own
    });
    Bind(EVT_TOOL_TIP_QUERY, &PropertyForm::onToolTipQuery, this);
    Bind(wxEVT_CONTEXT_MENU, &PropertyForm::onContextMenu, this);
    layoutRows();
}

PropertyForm::~PropertyForm() {
    if (object) object->rebuilt.disconnect(this); // the editors commit as they go
    destroyControls();
}

void PropertyForm::setObject(quor::PropertyModel* model) {
    if (object) object->rebuilt.disconnect(this);
    object = model;
    if (model) model->rebuilt.connect(this, &PropertyForm::rebuild);
    rebuild();
}

/// An editor that goes commits its text, which may change the properties once more.
void PropertyForm::rebuild() {
    isRebuildWanted = true;
    const wxRecursionGuard guard(building);
    if (guard.IsInside()) return;
    const wxWindowUpdateLocker locker(this);
    while (std::exchange(isRebuildWanted, false)) {
        destroyControls();
        buildControls();
        layoutRows();
    }
}

void PropertyForm::buildControls() {
    if (!object) return;
    const quor::PropertyNode& root = *object->root();
    addSection(nullptr, root);
    for (int row = 0; row < root.childCount(); ++row) {
        const quor::PropertyNode& child = *root.child(row);
        if (const auto* const category = child.value->asCategory()) addSection(category, child);
    }
}

void PropertyForm::destroyControls() {
    for (const Row& row : std::exchange(rows, {})) {
        showWindow(row.editor, false);
        if (row.editor && row.property && object) {
            row.property->destroyEditor(object.get(), row.editor);
        } else if (row.editor) {
            destroyLater(row.editor);
        }
        if (row.label) row.label->Destroy();
    }
    for (const auto& heading : std::exchange(headings, {}))
        if (heading) heading->Destroy();
    for (const auto& separator : std::exchange(separators, {}))
        if (separator) separator->Destroy();
}

void PropertyForm::addSection(const quor::PropertyCategory* category, const quor::PropertyNode& parent) {
    std::vector<quor::RCPtr<Property>> properties;
    for (int row = 0; row < parent.childCount(); ++row) {
        const auto& property = parent.child(row)->value;
        if (!property->isCategory()) properties.push_back(property);
    }
    if (category ? parent.childCount() == 0 : properties.empty()) return;
    const quor::String heading = category ? category->getLabel() : translate("General");
    const quor::String description = category ? category->getDescription() : quor::String();
    addHeading(heading, description.empty() ? heading : description);
    for (const auto& property : properties) addRow(*property);
    separators.emplace_back(new wxStaticLine(this));
    lines->addLine(separators.back());
}

void PropertyForm::addHeading(const quor::String& text, const quor::String& description) {
    auto* const heading = createFormLabel(this, text, labelFont(GetFont()).Bold());
    heading->SetToolTip(description);
    headings.emplace_back(heading);
    lines->addLine(heading);
}

void PropertyForm::addRow(Property& property) {
    wxWindow* const editor = property.createEditor({object.get(), this});
    const bool labelsItself = dynamic_cast<CheckBox*>(editor) != nullptr;
    const quor::String text = labelsItself ? quor::String(" ") : property.getLabel();
    Label* const label = text.empty() ? nullptr : createFormLabel(this, text, labelFont(GetFont()));
    if (editor) editor->SetMinSize({smallestEditorWidth, editor->GetMinHeight()});
    if (!label && !editor) return;
    if (label && editor) DragValueController::create(label, editor);
    lines->addLine(label, editor);
    rows.push_back({&property, label, editor});
    updateRow(rows.back());
}

// What changes while the rows are shown.

void PropertyForm::updateRows() {
    bool isNew = false;
    for (Row& row : rows) isNew |= updateRow(row);
    if (!isNew || std::exchange(isLayoutPosted, true)) return;
    App::postToMainThread(this, [this] {
        isLayoutPosted = false;
        layoutRows();
    });
}

/// True when the row has come or gone.
bool PropertyForm::updateRow(Row& row) {
    if (!row.property) return false;
    const bool isEnabled = row.property->isEnabled();
    if (row.label) row.label->Enable(isEnabled);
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
    emptyLabel->Show(headings.empty());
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
    for (const auto& heading : headings)
        if (heading) heading->SetFont(labelFont(font).Bold());
    for (const Row& row : rows)
        if (row.label) row.label->SetFont(labelFont(font));
    layoutRows();
    return true;
}

void PropertyForm::focusFirstControl() {
    const auto takesKeyboard = [](const Row& row) {
        return row.property && row.editor && row.editor->IsThisEnabled() && row.editor->IsShown() &&
               row.editor->AcceptsFocusRecursively() && !dynamic_cast<LabelSelectable*>(row.editor.get());
    };
    const auto row = std::ranges::find_if(rows, takesKeyboard);
    if (row != rows.end()) row->editor->SetFocusFromKbd();
}

// The property under the mouse.

Property* PropertyForm::propertyAt(const wxWindow* window) const {
    while (window && window != this && window->GetParent() != this) window = window->GetParent();
    if (!window || window == this) return nullptr;
    const auto row = std::ranges::find_if(
        rows, [&](const Row& row) { return row.label == window || row.editor == window; });
    return row == rows.end() ? nullptr : row->property.get();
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
    if (clipboardId.empty()) return event.Skip();
    MenuPopup menu;
    appendCopyItems(menu, propertyAt(dynamic_cast<wxWindow*>(event.GetEventObject())));
    appendPasteItem(menu);
    PopupMenu(&menu);
}

void PropertyForm::appendCopyItems(MenuPopup& menu, Property* property) {
    if (property) {
        menu.append(translate("Copy \"%0\"").arg(property->getLabel()), [this, property] {
            setClipboardText(copiedProperties(clipboardId, std::array{property}));
        });
    } else {
        menu.append(translate("Copy Property"), {})->Enable(false);
    }
    menu.append(translate("Copy..."), [this] { copySelectedProperties(); });
}

/// What the clipboard holds comes a little later, and never if its owner hangs.
void PropertyForm::appendPasteItem(MenuPopup& menu) {
    const auto text = std::make_shared<quor::String>();
    wxMenuItem* const item = menu.append(translate("Paste"), [this, text] {
        if (object) pasteProperties(*text, clipboardId, *object);
    });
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
