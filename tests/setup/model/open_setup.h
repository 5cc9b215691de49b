#pragma once

#include "setup/model/setup.h"
#include "setup/store/ids.h"

/// A new setup with an undo history, like the one in the main window.
struct OpenSetup {
    explicit OpenSetup(uint16_t displayType = DISPLAY_JW24) : setup(Setup::createNew(displayType)) {}

    const std::shared_ptr<Setup> setup;
    quor::CommandHistory& history = setup->keepHistory();
    const quor::RCPtr<SetupItem> info = setup->getInfoItem();
};
