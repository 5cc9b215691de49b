#include "widgets/inputs/combo_box.h"

#include <algorithm>
#include <utility>

#include <wx/textctrl.h>

#include "widgets/core/themed_border.h"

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
    Select(std::max(index, -1));
    commit();
}

bool ComboBox::setValue(const quor::String& text) {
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
