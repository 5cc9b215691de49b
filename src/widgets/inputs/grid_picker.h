#pragma once

#include <functional>

#include "widgets/grid/auto_complete_handler.h"
#include "widgets/inputs/wheel_steps.h"
#include "widgets/windows/panel.h"

namespace qwx {

class AbstractModelGrid;
class Button;
class TextEdit;

/// A field that stands for one row of a model, with a button that lists all rows in a pop-up. Heirs bring
/// what shows the chosen row, and the grid of the list.
///
/// The keyboard stays in the field. While the list is open, its keys work on the list.
class GridPicker : public Panel {
  public:
    ~GridPicker() override;

    /// Another row is chosen: the invalid index for none. The chosen row is told again when the user picks it
    /// from the list.
    const quor::Signal<const quor::ModelIndex&> indexChanged;

    /// Whether a row may be chosen. All may without it.
    std::function<bool(const quor::ModelIndex& index)> accepts;

    /// The rows to choose from. The model belongs to somebody else and may die first.
    void setModel(quor::Model* model);
    const quor::ModelIndex& index() const { return current; }
    /// False when the row isn't accepted. Otherwise the lists close.
    bool setIndex(const quor::ModelIndex& index);
    /// Tells nobody.
    void setIndexQuietly(const quor::ModelIndex& index) { current = index; }
    /// Chooses the row with that text, or one that differs only in case, or none.
    void selectByText(const quor::String& text);
    /// Chooses what stands so many rows further down, at most the last or the first.
    virtual void stepIndex(int rows);

    /// Opens the list.
    virtual void popup();
    void hidePopup();
    bool isPopupShown() const;

  protected:
    explicit GridPicker(wxWindow* parent);

    void setContent(wxWindow* content);
    /// Makes the list, as a child of the pop-up, when it is opened first.
    virtual AbstractModelGrid* createGrid(wxWindow* popup) = 0;

    /// Emits the signal.
    virtual void notifyIndexChanged(const quor::ModelIndex& index) { indexChanged.emit(index); }
    /// The field's keys.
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

/// Shows the row's text in a text box. What the user types there filters the rows, and chooses the one that
/// it names.
class AbstractCustomModelGridPicker : public GridPicker {
  public:
    /// The text of a row that is chosen. Comes before `indexChanged`.
    const quor::Signal<const quor::String&> textPicked;
    /// Enter is pressed in the text box.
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

/// Lists the rows in a plain grid.
class AbstractModelGridPicker : public AbstractCustomModelGridPicker {
  protected:
    explicit AbstractModelGridPicker(wxWindow* parent) : AbstractCustomModelGridPicker(parent) {}

    AbstractModelGrid* createGrid(wxWindow* popup) override;
};

} // namespace qwx
