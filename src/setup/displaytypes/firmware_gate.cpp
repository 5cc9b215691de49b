/*
 * Builds the tool tip of a gate: a title line, then the valid versions in readable form, or else
 * "All" or "None" from the default.
 */
#include "setup/displaytypes/firmware_gate.h"

#include "framework/base/translate.h"
#include "setup/displaytypes/readable_versions.h"

quor::String FirmwareGate::description() const {
    const quor::String title = quor::translate("Supported by firmware versions:\n");
    if (versions.isValid()) return title + readableVersions(versions.text());
    return title + quor::translate(byDefault ? "All" : "None");
}
