#include "setup/panels/current_setup.h"

#include "setup/model/setup.h"
#include "widgets/inputs/drag_value_controller.h"

CurrentSetup::CurrentSetup() {
    qwx::DragValueController::dragStarted().connect(this, [this] {
        if (setup) setup->beginAdjustValue();
    });
    qwx::DragValueController::dragFinished().connect(this, [this] {
        if (setup) setup->endAdjustValue();
    });
}

CurrentSetup& CurrentSetup::instance() {
    static CurrentSetup current;
    return current;
}

bool CurrentSetup::isEditable() const {
    return setup && setup->getSetupKind() != Setup::Kind::Locked;
}

void CurrentSetup::set(const std::shared_ptr<Setup>& newSetup) {
    if (newSetup == setup) return;
    aboutToChange.emit();
    const std::shared_ptr<Setup> old = setup;
    steps.clear();
    if (old) {
        old->setUndoHandler(nullptr);
        old->setAttached(false);
    }
    setup = newSetup;
    if (setup) {
        setup->setAttached(true);
        setup->setUndoHandler(&steps);
    }
    changed.emit(setup);
}
