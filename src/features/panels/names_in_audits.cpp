/*
 * Registers a function that names the item holding a reference, trying the event manager, then the
 * low-side outputs, then the lap timing collator.
 */
#include "features/panels/names_in_audits.h"

#include "features/channels/editor/channel_audit_data.h"
#include "features/panels/event_manager_item.h"
#include "features/panels/lap_timing_setup.h"
#include "features/panels/low_side_drivers.h"
#include "framework/base/translate.h"
#include "setup/model/setup.h"

void plugInNamesInAudits() {
    plugInAuditNamer([](const SetupItem& reference) -> quor::String {
        const quor::RCPtr<SetupItem> user = reference.getParent();
        Setup& setup = reference.getSetup();
        if (user == setup.getEventManagerItem())
            return EventManagerItem::inputName(setup.getDisplayType(),
                                               reference.getValueOr<uint16_t>(VID_RID, 0));
        // A name given by the user wins over the output's own name.
        for (const DriverOutput& output : DriverOutput::listAll(setup))
            if (output.item() == user)
                return output.displayName().empty() ? output.outputName() : output.displayName();
        // An empty string says that this function has no name for the item.
        return user == LapTimingSetup(setup).collator() ? quor::translate("Lap Timing") : quor::String();
    });
}
