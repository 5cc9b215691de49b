/*
 * Removes received CAN sources that no output channel refers to, with a warning for each, and
 * looks only at the first two external equipment items. References from anything but an output
 * don't keep a source.
 */
#include "checks/setup_check_orphaned.h"

#include "framework/base/translate.h"
#include "setup/channels/channel_names.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/ids.h"

void SetupCheckOrphaned::run() {
    if (!model.mayRepair()) return;
    constexpr uint32_t wiredPorts = 2;
    Setup& setup = model.getSetup();
    const SetupUndoScope scope(setup, SetupUndoScope::Mode::Amend);
    const auto isOfOutput = [](SetupItem& reference) {
        return reference.getParent()->getTid() == TID_OUTPUT;
    };
    for (uint32_t port = 0; port < wiredPorts; ++port) {
        const quor::RCPtr<SetupItem> equipment = setup.getRoot()->itemAt(EQUIP_EXTERNAL, port);
        // Ports are taken in order, so a missing first one ends the search for both.
        if (!equipment) break;
        for (const quor::RCPtr<SetupItem>& source : equipment->getGroup(TID_SOURCE)->items()) {
            if (source->hasReferrer(isOfOutput)) continue;
            // The message needs the name of the source, so it is built before the removal.
            model.addWarning(
                quor::translate("Unreferenced CAN source '%0' removed").arg(channelBaseName(*source)), {},
                true);
            source->remove();
        }
    }
}
