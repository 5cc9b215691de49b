#pragma once

#include <vector>

#include "widgets/inputs/combo_base.h"

namespace qwx {

/// A text chosen from a list, and with a style without `wxCB_READONLY` any other text. Items may carry data
/// of their owner's. In a box without other texts, typing finds the item that begins so. A letter alone goes
/// on to the next one.
///
/// A slot may destroy the box: the signals that would follow aren't emitted then.
class ComboBox : public ComboBase<wxOwnerDrawnComboBox> {
  public:
    explicit ComboBox(wxWindow* parent, long style = wxCB_READONLY);
    ComboBox(wxWindow* parent, const quor::String& value, const std::vector<quor::String>& choices,
             long style = wxCB_READONLY);

    /// Another item is chosen, by the user or the program: its index, or -1 for none. Then come its text, and
    /// both text and data.
    const quor::Signal<int> indexSignal;
    const quor::Signal<const quor::String&> textSignal;
    const quor::Signal<const quor::String&, void*> textDataSignal;

    void appendItems(const std::vector<quor::String>& texts);
    /// Leaves neither items nor a text.
    void clear();
    /// Empty for an item that there isn't.
    quor::String itemText(int index) const;
    /// Null for an item without data, or one that there isn't.
    void* getClientData(int index) const;

    /// Chooses an item, or none with -1. An index past the last item does nothing.
    void setSelection(int index);
    /// Chooses the item with that text, in whatever case, without a signal. An editable box takes any other
    /// text too. Tells whether something changed.
    bool setValue(const quor::String& text);
    /// The same with signals.
    void selectItem(const quor::String& text);
    /// For a selection of values that differ: "{Multiple}" in grey until an item is chosen. Emits no signal.
    void setMultiple();
    void moveSelection(int distance) override;

  protected:
    void DoSetPopupControl(wxComboPopup* popup) override;
    void OnDrawItem(wxDC& dc, const wxRect& area, int item, int flags) const override;
    /// Once for each change of the chosen item; emits the signals.
    virtual void onSelectionChanged(int index);
    /// For letters, arrows and the wheel; -1 changes nothing.
    virtual void chooseByKey(int index);
    /// Tells the choice, if it is another one.
    void commit();
    bool isCommitted() const { return GetSelection() == selection; }
    void takeChoiceBack() { Select(selection); }

  private:
    class List;

    int selection = -1; // the one told last
};

} // namespace qwx
