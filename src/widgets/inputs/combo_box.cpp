#include "widgets/inputs/combo_box.h"

#include <algorithm>
#include <utility>

#include <wx/dc.h>
#include <wx/textctrl.h>

#include "framework/base/translate.h"
#include "widgets/core/themed_border.h"
#include "widgets/graphics/smart_colour.h"

namespace qwx {

ComboBox::ComboBox(wxWindow* parent, long style)
    : wxOwnerDrawnComboBox(parent, wxID_ANY, {}, wxDefaultPosition, wxDefaultSize, 0, nullptr,
                           themedBorderStyle(style) | wxTE_PROCESS_ENTER, wxDefaultValidator, L"comboBox") {
    Bind(wxEVT_COMBOBOX, [this](wxCommandEvent&) { commit(); });
    Bind(wxEVT_TEXT_ENTER, [this](wxCommandEvent&) { enterSignal.emit(); });
}

ComboBox::ComboBox(wxWindow* parent, const quor::String& value, const std::vector<quor::String>& choices,
                   long style)
    : ComboBox(parent, style) {
    appendItems(choices);
    setValue(value);
}

void ComboBox::appendItems(const std::vector<quor::String>& texts) {
    for (const auto& text : texts) Append(text);
}

void ComboBox::clear() {
    Clear();
    commit();
}

quor::String ComboBox::itemText(int index) const {
    return index >= 0 && index < static_cast<int>(GetCount()) ? GetString(index) : wxString();
}

void* ComboBox::getClientData(int index) const {
    const bool exists = index >= 0 && index < static_cast<int>(GetCount());
    return exists && HasClientUntypedData() ? GetClientData(index) : nullptr;
}

void ComboBox::setSelection(int index) {
    if (index >= static_cast<int>(GetCount())) return;
    endMultiple();
    Select(std::max(index, -1));
    commit();
}

bool ComboBox::setValue(const quor::String& text) {
    endMultiple();
    const int index = FindString(text);
    if (index != wxNOT_FOUND) {
        Select(index);
        return std::exchange(selection, index) != index;
    }
    if (HasFlag(wxCB_READONLY) || text == GetValue()) return false;
    ChangeValue(text);
    selection = -1;
    return true;
}

void ComboBox::selectItem(const quor::String& text) {
    if (setValue(text)) onSelectionChanged(selection);
}

void ComboBox::setMultiple() {
    Select(wxNOT_FOUND);
    selection = wxNOT_FOUND;
    SetHint(quor::translate("{Multiple}"));
    multiple = true;
}

void ComboBox::endMultiple() {
    if (std::exchange(multiple, false)) SetHint({});
}

/// The toolkit shows hints only where the user can type.
class ComboBox::List final : public wxVListBoxComboPopup {
  public:
    explicit List(const ComboBox& box) : box(box) {}

    void PaintComboControl(wxDC& dc, const wxRect& area) override {
        if (!box.multiple) return wxVListBoxComboPopup::PaintComboControl(dc, area);
        m_combo->PrepareBackground(dc, area, 0);
        dc.SetTextForeground(systemColour(wxSYS_COLOUR_GRAYTEXT));
        const int above = (area.height - dc.GetCharHeight()) / 2;
        dc.DrawText(box.GetHint(), area.x + m_combo->GetMargins().x, area.y + above);
    }

  private:
    const ComboBox& box;
};

void ComboBox::DoSetPopupControl(wxComboPopup* popup) {
    wxOwnerDrawnComboBox::DoSetPopupControl(popup ? popup : new List(*this));
}

void ComboBox::moveSelection(int distance) {
    const int count = static_cast<int>(GetCount());
    if (count > 0) setSelection(std::clamp(GetSelection() + distance, 0, count - 1));
}

void ComboBox::commit() {
    const int index = GetSelection();
    if (std::exchange(selection, index) != index) onSelectionChanged(index);
}

void ComboBox::onSelectionChanged(int index) {
    const quor::GuardedPtr<ComboBox> self(this);
    indexSignal.emit(index);
    if (self) textSignal.emit(GetValue());
    if (self) textDataSignal.emit(GetValue(), getClientData(GetSelection()));
}

} // namespace qwx
