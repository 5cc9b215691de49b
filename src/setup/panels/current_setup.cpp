/*
 * Holds the open setup and tells others before and after it is replaced. While a value is dragged,
 * it also holds a drag step for that setup.
 */
#include "setup/panels/current_setup.h"

#include "setup/model/setup.h"
#include "widgets/inputs/drag_value_controller.h"

CurrentSetup::CurrentSetup() {
    qwx::DragValueController::dragStarted().connect(this, [this] {
        if (setup) drag.emplace(*setup);
    });
    qwx::DragValueController::dragFinished().connect(this, [this] { drag.reset(); });
}

CurrentSetup& CurrentSetup::instance() {
    static CurrentSetup current;
    return current;
}

bool CurrentSetup::isEditable() const {
    return setup && setup->getSetupKind() != Setup::Kind::Locked;
}

quor::CommandHistory* CurrentSetup::history() const {
    return setup ? setup->getUndoHistory() : nullptr;
}

void CurrentSetup::set(const std::shared_ptr<Setup>& newSetup) {
    if (newSetup == setup) return;
    aboutToChange.emit();
    qwx::DragValueController::endDrag();
    // The drag step was made for the old setup, so it must end before `setup` is replaced.
    drag.reset();
    // Keeps the old setup alive until the receivers of `changed` have run.
    const std::shared_ptr<Setup> old = setup;
    setup = newSetup;
    if (setup) setup->keepHistory();
    changed.emit(setup);
}
