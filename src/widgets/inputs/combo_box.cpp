#include "widgets/inputs/combo_box.h"

#include <algorithm>
#include <utility>

namespace qwx {

ComboBox::ComboBox(wxWindow* parent, long style) : ComboBase(parent, style) {
    Bind(wxEVT_COMBOBOX, [this](wxCommandEvent&) {
        if (GetSelection() != wxNOT_FOUND) commit();
    });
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
    Select(wxNOT_FOUND); // needed for a read-only box, as `Clear` keeps its text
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
    beginMultiple(std::exchange(selection, wxNOT_FOUND));
}

class ComboBox::List final : public wxVListBoxComboPopup {
  public:
    explicit List(ComboBox& box) : box(box) {}

    bool Create(wxWindow* parent) override {
        Bind(wxEVT_KEY_DOWN, [this](wxKeyEvent& event) {
            const int key = event.GetKeyCode();
            if (key == WXK_SPACE) return leadTo(event); // the toolkit uses this key in another way
            // In an empty list, the toolkit would choose the first row.
            event.Skip(GetItemCount() > 0 || (key != WXK_HOME && key != WXK_PAGEUP && key != WXK_PAGEDOWN));
        });
        Bind(wxEVT_CHAR, &List::leadTo, this);
        return wxVListBoxComboPopup::Create(parent);
    }

    void PaintComboControl(wxDC& dc, const wxRect& area) override {
        if (!box.paintFieldAndHint(dc, area)) wxVListBoxComboPopup::PaintComboControl(dc, area);
    }

    void OnPopup() override {
        wxVListBoxComboPopup::OnPopup();
        word.clear();
    }

    /// Handles a character in the closed box. While "{Multiple}" is shown, the character opens the list and
    /// selects the row there.
    void OnComboCharEvent(wxKeyEvent& event) override {
        if (!isOfWord(event)) return event.Skip();
        if (!box.showsMultiple()) return box.chooseByKey(rowOfWord(event, box.GetSelection()));
        box.Popup();
        leadTo(event);
    }

  private:
    /// Selects a row in the open list by the typed word. The user still has to confirm it.
    void leadTo(wxKeyEvent& letter) {
        if (isOfWord(letter))
            wxVListBox::SetSelection(rowOfWord(letter, wxVListBox::GetSelection()));
        else
            letter.Skip();
    }

    bool isLate(const wxKeyEvent& letter) const { return letter.GetTimestamp() - lastTime > pause; }

    bool isOfWord(const wxKeyEvent& letter) const {
        const wxChar typed = letter.GetUnicodeKey();
        const bool isText = typed > L' ' || (typed == L' ' && !word.empty() && !isLate(letter));
        return isText && typed != WXK_DELETE && !letter.HasModifiers() && box.HasFlag(wxCB_READONLY);
    }

    /// Returns the row for the typed word. If no row begins with it, returns the row that was chosen before.
    int rowOfWord(const wxKeyEvent& letter, int current) {
        // Begins a new word, also after Undo or an arrow key has chosen another row.
        if (word.empty() || isLate(letter) || current != chosen) {
            word.clear();
            former = current;
        }
        lastTime = letter.GetTimestamp();
        word += wxString(wxUniChar(letter.GetUnicodeKey())).Lower();
        const bool isOneLetter = wxIsalpha(word[0]) && word.find_first_not_of(word[0]) == wxString::npos;
        int row = word.length() == 1 && isOneLetter ? wxNOT_FOUND : findWord();
        if (row == wxNOT_FOUND && isOneLetter) row = findNext(current);
        return chosen = row == wxNOT_FOUND ? former : row;
    }

    int findNext(int current) const {
        const int count = int(box.GetCount());
        for (int distance = 1; distance <= count; ++distance) {
            const int row = (current + distance) % count;
            if (box.GetString(row).Lower().StartsWith(word.Left(1))) return row;
        }
        return wxNOT_FOUND;
    }

    /// Returns the row that fits the word best. For example, "1" finds 1Hz before 10Hz and 1kHz.
    int findWord() const {
        enum Match { None, Begun, Ended, Whole } best = None;
        int found = wxNOT_FOUND;
        for (int row = 0; row < int(box.GetCount()); ++row) {
            wxString rest;
            if (!box.GetString(row).Lower().StartsWith(word, &rest)) continue;
            const bool goesOn =
                !rest.empty() && wxIsdigit(word.Last()) && (wxIsdigit(rest[0]) || rest[0] == L'k');
            const Match match = rest.empty() ? Whole : goesOn ? Begun : Ended;
            if (match <= best) continue;
            best = match;
            found = row;
        }
        return found;
    }

    static constexpr long pause = 1500; ///< in milliseconds; after it, a new word begins

    ComboBox& box;
    wxString word;
    long lastTime = 0;
    int former = wxNOT_FOUND; ///< the row before the word was typed
    int chosen = wxNOT_FOUND; ///< the row that the word has chosen
};

void ComboBox::DoSetPopupControl(wxComboPopup* popup) {
    wxOwnerDrawnComboBox::DoSetPopupControl(popup ? popup : new List(*this));
}

void ComboBox::OnDrawItem(wxDC& dc, const wxRect& area, int item, int flags) const {
    if (flags & wxODCB_PAINTING_CONTROL)
        paintValue(dc, area);
    else
        wxOwnerDrawnComboBox::OnDrawItem(dc, area, item, flags);
}

void ComboBox::moveSelection(int distance) {
    const int count = static_cast<int>(GetCount());
    if (count > 0) chooseByKey(std::clamp(startingRow(GetSelection()) + distance, 0, count - 1));
}

void ComboBox::chooseByKey(int index) {
    if (index >= 0) setSelection(index);
}

void ComboBox::commit() {
    endMultiple();
    const int index = GetSelection();
    if (std::exchange(selection, index) != index) onSelectionChanged(index);
}

void ComboBox::onSelectionChanged(int index) {
    const quor::Guard self(this);
    indexSignal.emit(index);
    if (self.isAlive()) textSignal.emit(GetValue());
    if (self.isAlive()) textDataSignal.emit(GetValue(), getClientData(GetSelection()));
}

} // namespace qwx
