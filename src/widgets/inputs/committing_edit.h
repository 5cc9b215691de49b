#pragma once

#include <utility>

#include <wx/event.h>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "widgets/windows/destroy_later.h"
#include "widgets/windows/typed_text.h"

namespace qwx {

/// What text boxes over different controls of the toolkit have in common: each commits the user's text when
/// it loses the focus, is validated, closed or destroyed. Ctrl+Z takes back what is typed since.
template <class Control>
class CommittingEdit : public Control, public TypedText, public quor::GuardedObject {
  public:
    const quor::Signal<> focusGained;
    /// Comes after the text was committed.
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

    // Whoever hears of the last commit may want to destroy the edit too.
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
            if (self.isAlive()) commit(); // after `delete` only the toolkit's part is left
        });
    }

    /// Tells of the text if the user has changed it since the last time.
    virtual void commit() = 0;

  private:
    /// In dialogs, no command would do it.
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
