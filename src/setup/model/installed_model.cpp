/*
 * Looks up the installed model, which is the first TID_FIRMWARE item below the info item, and
 * answers questions about it. Displays without a model processor count as having no model, even if
 * such an item exists.
 */
#include "setup/model/installed_model.h"

#include "setup/model/setup.h"

quor::RCPtr<SetupItem> installedModelItem(const Setup& setup) {
    return setup.getDisplayType().hasModelProcessor ? setup.getInfoItem()->itemAt(TID_FIRMWARE, 0) : nullptr;
}

quor::String getModelProjectFolder(const Setup& setup) {
    const quor::RCPtr<SetupItem> model = installedModelItem(setup);
    // Without an installed model, the folder is read from the info item.
    return (model ? model : setup.getInfoItem())->getString(VID_PROJECT_FOLDER);
}

quor::String modelPackagePath(const Setup& setup) {
    const quor::RCPtr<SetupItem> model = installedModelItem(setup);
    return model ? model->getString(VID_FILE_NAME) : quor::String();
}

bool hasEmbeddedModelFirmware(const Setup& setup) {
    const quor::RCPtr<SetupItem> model = installedModelItem(setup);
    return model && model->hasValue(VID_DATA);
}

bool canChangeModel(const Setup* setup) {
    return setup && setup->getDisplayType().hasModelProcessor && setup->getSetupKind() != Setup::Kind::Locked;
}
