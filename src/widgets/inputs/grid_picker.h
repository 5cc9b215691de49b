#pragma once

#include <functional>

#include "widgets/grid/auto_complete_handler.h"
#include "widgets/inputs/wheel_steps.h"
#include "widgets/windows/panel.h"

namespace qwx {

class AbstractModelGrid;
class Button;
class TextEdit;

/// A field that shows one row of a model, with a button that opens a list of all rows. Derived classes
/// provide the control that shows the chosen row, and the grid of the list.
///
/// The field always keeps the focus. While the list is open, the field's keys work on the list.
class GridPicker : public Panel {
  public:
    ~GridPicker() override;

    /// Emitted with the chosen row, or the invalid index for none. Also emitted when the user picks the same
    /// row from the list again.
    const quor::Signal<const quor::ModelIndex&> indexChanged;

    /// Returns true if a row may be chosen. If empty, all rows may.
    std::function<bool(const quor::ModelIndex& index)> accepts;

    /// Sets the rows to choose from. The model may be destroyed before the picker.
    void setModel(quor::Model* model);
    const quor::ModelIndex& index() const { return current; }
    /// Chooses a row, and closes the list. Returns false if the row isn't accepted.
    bool setIndex(const quor::ModelIndex& index);
    /// Chooses a row without emitting signals or checking `accepts`.
    void setIndexQuietly(const quor::ModelIndex& index) { current = index; }
    /// Chooses the row with that text, or none. A row with the same case is preferred.
    void selectByText(const quor::String& text);
    /// Moves the choice by a number of rows, at most to the first or last row.
    virtual void stepIndex(int rows);

    /// Opens the list.
    virtual void popup();
    void hidePopup();
    bool isPopupShown() const;

  protected:
    explicit GridPicker(wxWindow* parent);

    void setContent(wxWindow* content);
    /// Creates the list as a child of the pop-up. Called when the list is opened for the first time.
    virtual AbstractModelGrid* createGrid(wxWindow* popup) = 0;

    virtual void notifyIndexChanged(const quor::ModelIndex& index) { indexChanged.emit(index); }
    /// Handles the field's keys.
    virtual void onKeyDown(wxKeyEvent& event);
    void OnInternalIdle() override;

    AutoCompleteHandler suggestions;
    AbstractModelGrid* grid = nullptr; ///< null until the list is opened

  private:
    void createPopup();
    void onPopupKey(wxKeyEvent& event);
    void onWheel(wxMouseEvent& event);
    void moveHighlight(int rows);
    void acceptHighlighted();

    TransientWindow* list = nullptr;
    Button* const button;
    quor::ModelIndex current;
    WheelSteps wheel;
};

/// Shows the chosen row in a text box. Typing there filters the rows, and chooses the row with the typed
/// text.
class AbstractCustomModelGridPicker : public GridPicker {
  public:
    /// Emitted before `indexChanged`, with the text of the chosen row.
    const quor::Signal<const quor::String&> textPicked;
    /// Emitted when Enter is pressed in the text box.
    const quor::Signal<const quor::String&> textEntered;

    TextEdit& textBox() const { return *edit; }

    void SetFocus() override;
    void SetFocusFromKbd() override { SetFocus(); }

  protected:
    explicit AbstractCustomModelGridPicker(wxWindow* parent);

    void notifyIndexChanged(const quor::ModelIndex& index) override;
    void onKeyDown(wxKeyEvent& event) override;

  private:
    TextEdit* const edit;
};

/// A picker that lists the rows in a plain grid.
class AbstractModelGridPicker : public AbstractCustomModelGridPicker {
  protected:
    explicit AbstractModelGridPicker(wxWindow* parent) : AbstractCustomModelGridPicker(parent) {}

    AbstractModelGrid* createGrid(wxWindow* popup) override;
};

} // namespace qwx
