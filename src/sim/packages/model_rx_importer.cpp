/*
 * Runs the general CAN import with the answers fixed in advance, so that it never asks the user: a
 * conflict cancels, and the port is replaced.
 */
#include "sim/packages/model_rx_importer.h"

#include "setup/model/can_port_items.h"
#include "setup/model/setup.h"

namespace JwModelPackageLocal {

ModelRxImporter::ModelRxImporter(Setup& setup, const Databases& databases)
    : ImportCan(modelCanPort,
                UserTask(nullptr, quor::translate("Import JWX Model"), setup.shared_from_this()),
                [](const ResolveDuplicateOptions&) {
                    return ResolveDuplicateResult{.choice = ItemConflictChoice::Cancel, .applyToAll = true};
                }),
      databases(databases) {
    choiceForPort = ItemConflictChoice::Replace;
}

void ModelRxImporter::importDefinitions() {
    std::vector<ImportedSignal> signals = signalsOf(databases);
    findSources(signals);
    // The sources must be found first, as signals matched to them keep their channels.
    removeOthers(signals);
    for (const ImportedSignal& signal : signals) importSignal(signal);
}

} // namespace JwModelPackageLocal
