#include "setup/panels/held_key_steps.h"

#include <cstdlib>
#include <utility>

#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "setup/panels/current_setup.h"
#include "widgets/windows/app.h"

HeldKeySteps::HeldKeySteps() {
    qwx::App::addTransientWindow(this, [this](wxEvent& event) {
        note(event);
        return int(qwx::App::Event_Skip);
    });
}

void HeldKeySteps::note(wxEvent& event) {
    const wxEventType type = event.GetEventType();
    if (type == wxEVT_CHAR_HOOK) // sent for each press, and for each repetition
        onKeyDown(static_cast<const wxKeyEvent&>(event));
    else if (type == wxEVT_KEY_UP || type == wxEVT_LEFT_DOWN || type == wxEVT_ACTIVATE)
        end();
}

/// Notes a pressed key and where its steps begin. The steps are combined only if the key repeats.
void HeldKeySteps::onKeyDown(const wxKeyEvent& event) {
    const int key = int(event.GetRawKeyCode());
    const std::shared_ptr<Setup> current = CurrentSetup::instance().get();
    const quor::CommandHistory* const history = current ? current->getUndoHistory() : nullptr;
    if (key != std::abs(heldKey) || setup.lock() != current) {
        end();
        if (!history) return;
        heldKey = -key;
        setup = current;
        firstStep = history->position();
    } else if (history && history->canRedo()) {
        firstStep = history->position(); // the key moves through the history, and adds no steps
    } else if (history && heldKey < 0) {
        heldKey = key;
        isDeleting = event.GetKeyCode() == WXK_DELETE || event.GetKeyCode() == WXK_NUMPAD_DELETE ||
                     event.GetKeyCode() == WXK_BACK;
        // The first press may also have ended the editing of a text, which is a step of its own.
        if (history->position() > firstStep) firstStep = history->position() - 1;
    }
}

void HeldKeySteps::end() {
    if (std::exchange(heldKey, 0) <= 0) return;
    const std::shared_ptr<Setup> edited = setup.lock();
    quor::CommandHistory* const history = edited ? edited->getUndoHistory() : nullptr;
    if (!history || history->isMacroOpen() || history->isExecuting() || history->position() < firstStep + 2)
        return;
    const quor::String first = history->getText(history->index(int(firstStep) + 1, 0));
    const quor::String last = history->getText(history->currentIndex());
    const bool namesOne = isDeleting && first != last;
    history->combineUndo(
        firstStep, namesOne
                       ? quor::translate("%0 and %1 more").arg(first).arg(history->position() - firstStep - 1)
                       : last);
}
