#include "widgets/inputs/combo_box.h"

#include <algorithm>
#include <utility>

#include "framework/base/edit_distance.h"
#include "framework/base/translate.h"
#include "widgets/graphics/text_scale.h"
#include "widgets/windows/typed_text.h"
#include "widgets/windows/unread_text.h"

namespace qwx {

ComboBox::ComboBox(wxWindow* parent, long style) : ComboBase(parent, style) {
    Bind(wxEVT_COMBOBOX, [this](wxCommandEvent&) { commit(); });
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
    Select(wxNOT_FOUND); // the toolkit leaves the text of a box in which nobody can type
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
    beginMultiple(std::exchange(selection, wxNOT_FOUND));
}

namespace {

bool isNumber(const wxString& text) {
    return text.find_first_not_of(L"0123456789.") == wxString::npos;
}

/// "1kHz" is typed as 1000, too.
bool isThousands(const wxString& item, const wxString& typed) {
    wxString thousands;
    return isNumber(typed) && typed.EndsWith(L"000", &thousands) && !thousands.empty() &&
           item.StartsWith(thousands + L"k");
}

enum class Match { None, LaterWord, Begun, Whole, FirstWord };

/// How well an item matches what was typed. A number may have more digits there. "Motorola" is a later word
/// of "BE/Motorola".
Match matchOf(const wxString& item, const wxString& typed) {
    if (item.BeforeFirst(L' ') == typed) return Match::FirstWord;
    const auto isDigit = [&](size_t at) { return at < item.length() && isNumber(item.Mid(at, 1)); };
    Match best = Match::None;
    for (size_t at = item.find(typed); at != wxString::npos; at = item.find(typed, at + 1)) {
        if (at > 0 && !isNumber(typed)) {
            if (wxString(L" /").Contains(item[at - 1])) best = std::max(best, Match::LaterWord);
            continue;
        }
        if (at > 0 && isDigit(at - 1)) continue;
        const bool goesOn = isNumber(typed.Right(1)) && isDigit(at + typed.length());
        best = std::max(best, goesOn ? Match::Begun : Match::Whole);
    }
    return best;
}

} // namespace

class ComboBox::List final : public wxVListBoxComboPopup {
  public:
    explicit List(ComboBox& box) : box(box) {
        textsResized().connect(&box, [this] { measureRows(); });
    }

    bool Create(wxWindow* parent) override {
        // The toolkit would choose the first row also where there is none.
        Bind(wxEVT_KEY_DOWN, [this](wxKeyEvent& event) {
            const int key = event.GetKeyCode();
            event.Skip(GetItemCount() > 0 || (key != WXK_HOME && key != WXK_PAGEUP && key != WXK_PAGEDOWN));
        });
        return wxVListBoxComboPopup::Create(parent);
    }

    void PaintComboControl(wxDC& dc, const wxRect& area) override {
        if (!box.paintFieldAndHint(dc, area)) wxVListBoxComboPopup::PaintComboControl(dc, area);
    }

    void OnComboCharEvent(wxKeyEvent& event) override {
        const wxChar letter = event.GetUnicodeKey();
        const bool isText = letter > L' ' || (letter == L' ' && !typed.empty());
        if (isText && letter != WXK_DELETE && !event.HasModifiers() && box.HasFlag(wxCB_READONLY)) {
            typeLetter(letter, event.GetTimestamp());
        } else {
            event.Skip();
        }
    }

  private:
    /// The toolkit does it once.
    void measureRows() {
        m_useFont = box.GetFont();
        m_itemHeight = box.GetCharHeight();
        for (unsigned row = 0; row < GetCount(); ++row) ItemWidthChanged(row);
        box.InvalidateBestSize();
    }

    void typeLetter(wxUniChar letter, long time) {
        constexpr long pause = 1500; // in milliseconds. What is typed later begins a new word.
        const bool isLate = time - std::exchange(lastTime, time) > pause;
        if (isLate || box.GetSelection() != chosen) typed.clear(); // an undo has chosen since, or an arrow
        const quor::Guard self(&box);
        choose(letter);
        if (self.isAlive()) chosen = box.GetSelection();
    }

    /// A word means the item that begins with it, and not one for each of its letters.
    void choose(wxUniChar letter) {
        if (typed.empty()) {
            former = box.startingRow(box.GetSelection());
            wasMultiple = box.showsMultiple();
        }
        const wxString longer = typed + wxString(letter).Lower();
        if (const int index = findItem(longer); index != wxNOT_FOUND) {
            typed = longer;
            if (std::exchange(isMissing, false)) fieldRemarked().emit({});
            return box.setSelection(index);
        }
        const bool isWritten = !dynamic_cast<const TypedText*>(&box); // for several things that differed
        const bool isKept = !isWritten || (former != wxNOT_FOUND && !wasMultiple);
        if (longer.length() > 1 && isNumber(longer) && isKept) {
            typed = longer; // 25 is neither 2 nor 50
            isMissing = true;
            fieldRemarked().emit(quor::translate("There is no %0 to choose here.").arg(longer));
            box.setSelection(former);
            if (wasMultiple) box.setMultiple();
            return;
        }
        if (typed.length() > 1 || letter == L' ') return; // a slip in a word
        typed = wxString(letter).Lower();
        box.selectByLetter(letter);
    }

    /// The first item that begins with the text, or that has a word which does. A number is also found
    /// further on, and as a whole first: "10" means "10Hz", and not "100Hz", nor "10kHz". One letter goes
    /// from item to item, unless it is all of one: "<" isn't "<>". That is also written "!=".
    int findItem(wxString text) const {
        if (text == L"!" || text == L"!=") text = L"<>";
        int index = wxNOT_FOUND;
        wxString found;
        Match best = text.length() == 1 && !isNumber(text) ? Match::Whole : Match::None;
        for (int row = 0; row < int(box.GetCount()); ++row) {
            const wxString item = box.GetString(row).Lower();
            const Match match = isThousands(item, text) ? Match::Whole : matchOf(item, text);
            const bool isPlainer = match == best && match == Match::Whole && isNumber(text) &&
                                   item.StartsWith(text) && item.length() < found.length();
            if (match <= best && !isPlainer) continue;
            best = match;
            index = row;
            found = item;
        }
        return index;
    }

    ComboBox& box;
    wxString typed;
    int former = wxNOT_FOUND; ///< before the word
    bool wasMultiple = false; ///< then
    int chosen = wxNOT_FOUND; ///< by it
    bool isMissing = false;   ///< which the user has been told
    long lastTime = 0;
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
    if (count > 0) setSelection(std::clamp(startingRow(GetSelection()) + distance, 0, count - 1));
}

void ComboBox::selectByLetter(wxUniChar letter) {
    const wxString typed = wxString(letter).Lower();
    const int count = static_cast<int>(GetCount());
    for (const Match least : {Match::Begun, Match::LaterWord}) {
        for (int distance = 1; distance <= count; ++distance) {
            const int index = (GetSelection() + distance) % count;
            if (matchOf(GetString(index).Lower(), typed) >= least) return setSelection(index);
        }
    }
    const int other = count > 0 ? itemForOtherLetter(letter) : GetSelection();
    if (other != GetSelection()) setSelection(other); // or "{Multiple}" stays
}

/// The most similar one. Only the first word of each item counts.
int ComboBox::itemForOtherLetter(wxUniChar letter) const {
    const wxString text = wxString(letter).Lower();
    std::vector<int> distances(GetCount());
    for (unsigned index = 0; index < GetCount(); ++index) {
        const wxString word = GetString(index).BeforeFirst(L' ').Lower();
        distances[index] = quor::editDistance(word.ToStdWstring(), text.ToStdWstring());
    }
    return static_cast<int>(std::ranges::min_element(distances) - distances.begin());
}

void ComboBox::commit() {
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
