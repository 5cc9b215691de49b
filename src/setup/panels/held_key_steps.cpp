#include "setup/panels/held_key_steps.h"

#include <utility>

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
    if (type == wxEVT_CHAR_HOOK || type == wxEVT_KEY_DOWN)
        onKeyDown(static_cast<const wxKeyEvent&>(event));
    else if (type == wxEVT_KEY_UP || type == wxEVT_LEFT_DOWN || type == wxEVT_ACTIVATE)
        end();
}

void HeldKeySteps::onKeyDown(const wxKeyEvent& event) {
    const int key = int(event.GetRawKeyCode());
    const std::shared_ptr<Setup> current = CurrentSetup::instance().get();
    const quor::CommandHistory* const history = current ? current->getUndoHistory() : nullptr;
    if (key != heldKey || setup.lock() != current) {
        end();
        if (!history) return;
        heldKey = key;
        setup = current;
        firstStep = history->position();
    } else if (history && history->canRedo()) {
        firstStep = history->position(); // it goes through the steps, and makes none
    }
}

void HeldKeySteps::end() {
    if (!std::exchange(heldKey, 0)) return;
    const std::shared_ptr<Setup> edited = setup.lock();
    quor::CommandHistory* const history = edited ? edited->getUndoHistory() : nullptr;
    if (!history || history->isMacroOpen() || history->isExecuting() || history->position() < firstStep + 2)
        return;
    history->combineUndo(firstStep, history->getText(history->currentIndex()));
}
