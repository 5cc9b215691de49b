#pragma once

#include <vector>

#include "widgets/inputs/combo_base.h"

namespace qwx {

/// Lets the user choose a text from a list. Without the style `wxCB_READONLY`, he can also type any other
/// text. Items may have untyped data, which the box doesn't own. In a read-only box, typing chooses the item
/// that begins with the typed text.
///
/// A slot may destroy the box.
class ComboBox : public ComboBase<wxOwnerDrawnComboBox> {
  public:
    explicit ComboBox(wxWindow* parent, long style = wxCB_READONLY);
    ComboBox(wxWindow* parent, const quor::String& value, const std::vector<quor::String>& choices,
             long style = wxCB_READONLY);

    /// These signals are emitted when another item is chosen, by the user or the program. The index is -1 for
    /// none.
    const quor::Signal<int> indexSignal;
    const quor::Signal<const quor::String&> textSignal;
    const quor::Signal<const quor::String&, void*> textDataSignal;

    void appendItems(const std::vector<quor::String>& texts);
    /// Removes all items and the text.
    void clear();
    /// Returns an empty text if there is no such item.
    quor::String itemText(int index) const;
    /// Returns null for an item without data, and if there is no such item.
    void* getClientData(int index) const;

    /// Chooses an item, or none with -1. Does nothing for an index past the last item.
    void setSelection(int index);
    /// Chooses the item with this text, ignoring case, without emitting signals. An editable box also accepts
    /// any other text. Returns true if something has changed.
    bool setValue(const quor::String& text);
    /// Like `setValue`, but emits the signals.
    void selectItem(const quor::String& text);
    /// Shows "{Multiple}" in grey until an item is chosen. Call it if the selected objects have different
    /// values. Emits no signal.
    void setMultiple();
    void moveSelection(int distance) override;

  protected:
    void DoSetPopupControl(wxComboPopup* popup) override;
    void OnDrawItem(wxDC& dc, const wxRect& area, int item, int flags) const override;
    /// Called once for each change of the chosen item. Emits the signals.
    virtual void onSelectionChanged(int index);
    /// Called when a letter, an arrow key or the wheel chooses an item. Does nothing for -1.
    virtual void chooseByKey(int index);
    /// Emits the signals if another item is chosen than before.
    void commit();
    bool isCommitted() const { return GetSelection() == selection; }
    void takeChoiceBack() { Select(selection); }

  private:
    class List;

    int selection = -1; // the last committed item
};

} // namespace qwx
