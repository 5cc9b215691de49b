#pragma once

#include <utility>

#include <wx/event.h>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "widgets/windows/destroy_later.h"
#include "widgets/windows/typed_text.h"

namespace qwx {

/// The base of the program's text boxes, on top of a text box of the toolkit. Commits the user's text when
/// the box loses the focus, is validated, closed or destroyed. Ctrl+Z takes back what was typed since the
/// last commit.
template <class Control>
class CommittingEdit : public Control, public TypedText, public quor::GuardedObject {
  public:
    const quor::Signal<> focusGained;
    /// Emitted when the box has lost the focus and has committed its text.
    const quor::Signal<> focusLost;

    void setFocusable(bool accepts) {
        focusable = accepts;
        this->SetCanFocus(accepts);
    }
    bool AcceptsFocus() const override { return focusable && Control::AcceptsFocus(); }
    bool AcceptsFocusFromKeyboard() const override { return AcceptsFocus(); }

    bool Validate() override {
        const quor::Guard self(this);
        commit();
        return !self.isAlive() || Control::Validate();
    }
    void finish() override { commit(); }

    // The last commit may call a slot that also destroys the edit.
    bool Destroy() override { return this->IsBeingDeleted() || Control::Destroy(); }

  protected:
    template <class... Arguments>
    explicit CommittingEdit(Arguments&&... arguments) : Control(std::forward<Arguments>(arguments)...) {
        this->Bind(wxEVT_SET_FOCUS, &CommittingEdit::onSetFocus, this);
        this->Bind(wxEVT_KILL_FOCUS, &CommittingEdit::onKillFocus, this);
        this->Bind(wxEVT_CLOSE_WINDOW, &CommittingEdit::onClose, this);
        this->Bind(wxEVT_KEY_DOWN, &CommittingEdit::onUndoKey, this);
        this->Bind(wxEVT_DESTROY, [this, self = quor::Guard(this)](wxWindowDestroyEvent& event) {
            event.Skip();
            if (self.isAlive()) commit(); // after `delete`, only the toolkit's part of the object is left
        });
    }

    /// Commits the text if the user has changed it since the last time.
    virtual void commit() = 0;

  private:
    /// Handles Ctrl+Z, as the main window's Undo command doesn't work in dialogs.
    void onUndoKey(wxKeyEvent& event) {
        const bool isUndo = event.GetKeyCode() == 'Z' && event.GetModifiers() == wxMOD_CONTROL;
        if (isUndo && isUnfinished())
            takeBack();
        else
            event.Skip();
    }

    void onSetFocus(wxFocusEvent& event) {
        const quor::Guard self(this);
        focusGained.emit();
        event.Skip(self.isAlive());
    }

    void onKillFocus(wxFocusEvent& event) {
        const quor::Guard self(this);
        commit();
        if (self.isAlive()) focusLost.emit();
        event.Skip(self.isAlive());
    }

    void onClose(wxCloseEvent&) {
        const quor::Guard self(this);
        commit();
        if (self.isAlive()) destroyLater(this);
    }

    bool focusable = true;
};

} // namespace qwx
