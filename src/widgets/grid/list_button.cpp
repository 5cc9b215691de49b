#include "widgets/grid/list_button.h"

#include <algorithm>
#include <memory>

#include "widgets/buttons/button.h"
#include "widgets/grid/model_grid.h"
#include "widgets/windows/app.h"
#include "widgets/windows/panel.h"
#include "widgets/windows/typed_text.h"

namespace qwx {

namespace {

bool takesText(const wxWindow& editor) {
    return dynamic_cast<const TypedText*>(&editor) ||
           std::ranges::any_of(editor.GetChildren(), [](const wxWindow* part) { return takesText(*part); });
}

void editText(AbstractModelGrid& list, int row) {
    const quor::Guard guard(&list);
    for (int column = 0; row >= 0 && column < list.columnCount(); ++column) {
        const wxWindow* const editor = list.editCell(row, column, false);
        if (!guard.isAlive()) return;
        if (editor && takesText(*editor)) {
            list.setSelection(quor::ModelSelection(list.indexOf(row, column)));
            if (guard.isAlive() && list.openEditor()) list.editCell(row, column, true);
            return;
        }
        list.endEdit(false);
    }
}

/// The single row that a list gets, unless the user chooses it in a dialog.
class AddedRow final : public quor::GuardedObject {
  public:
    explicit AddedRow(AbstractModelGrid& list)
        : list(&list), rows(list.model() ? list.model()->rootModel() : nullptr) {
        if (!rows) return;
        rows->rowsInserted.connect(this, [this](const quor::ModelIndex& parent, int first, int last) {
            if (first == last) row = rows->track(quor::ModelSelection(rows->index(first, 0, parent)));
        });
        App::focusChanged().connect(this, [this](wxWindow*, wxWindow* focused) {
            isChosen |= focused && this->list &&
                        wxGetTopLevelParent(focused) != wxGetTopLevelParent(this->list.get());
        });
    }

    /// False when it hasn't come yet.
    bool edit() {
        if (!row) return false;
        const bool isShown = rows && list && list->model() && !row->isEmpty();
        if (isShown && !isChosen && !list->openEditor())
            editText(*list, list->model()->mapFromRoot(row->first()).row());
        return true;
    }

  private:
    const quor::GuardedPtr<AbstractModelGrid> list; // may close with its dialog before the row comes
    const quor::GuardedPtr<quor::Model> rows;
    std::shared_ptr<const quor::ModelSelection> row;
    bool isChosen = false;
};

} // namespace

void keepKeyboardInList(ButtonBase& button, AbstractGrid& list) {
    button.Bind(wxEVT_LEFT_UP, [&button, &list](wxMouseEvent& event) {
        event.Skip();
        if (button.HasFocus()) list.SetFocus();
    });
}

void addAndEdit(AbstractModelGrid& list, const std::function<void()>& add) {
    const quor::Guard guard(&list);
    const auto added = std::make_shared<AddedRow>(list);
    add();
    // The row may also come from a slot that hears of the button after this.
    if (guard.isAlive() && !added->edit()) App::postToMainThread(&list, [added] { added->edit(); });
}

void ignoreTextAfterClick(ButtonBase& button, AbstractGrid& list) {
    const auto isClicked = std::make_shared<bool>(false);
    button.Bind(wxEVT_LEFT_UP, [isClicked](wxMouseEvent& event) {
        event.Skip();
        *isClicked = true;
    });
    // The keyboard comes back from a dialog.
    App::focusChanged().connect(&button, [isClicked, &button](wxWindow*, wxWindow* focused) {
        if (focused && focused != &button && wxGetTopLevelParent(focused) == wxGetTopLevelParent(&button))
            *isClicked = false;
    });
    button.Bind(wxEVT_CHAR_HOOK, [isClicked, &list](wxKeyEvent& event) {
        const int key = event.GetKeyCode();
        if (*isClicked && event.IsKeyInCategory(WXK_CATEGORY_NAVIGATION)) {
            list.SetFocus();
            wxKeyEvent pressed(wxEVT_KEY_DOWN, event);
            list.viewport().HandleWindowEvent(pressed);
            return;
        }
        const bool isText = (key >= WXK_SPACE && key < WXK_DELETE) || key == WXK_RETURN ||
                            key == WXK_NUMPAD_ENTER || event.GetUnicodeKey() > WXK_DELETE;
        event.Skip(!*isClicked || !isText || (event.GetModifiers() & ~wxMOD_SHIFT));
    });
}

} // namespace qwx
