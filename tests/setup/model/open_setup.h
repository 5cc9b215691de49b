#pragma once

#include "framework/models/command_history.h"
#include "setup/model/setup.h"
#include "setup/store/ids.h"

/// A new setup with an undo history, as the main window has it.
struct OpenSetup {
    explicit OpenSetup(uint16_t displayType = DISPLAY_JW24) : setup(Setup::createNew(displayType)) {
        setup->setUndoHandler(&history);
    }
    OpenSetup(const OpenSetup&) = delete;
    OpenSetup& operator=(const OpenSetup&) = delete;
    ~OpenSetup() { setup->setUndoHandler(nullptr); }

    quor::CommandHistory history;
    const std::shared_ptr<Setup> setup;
    const quor::RCPtr<SetupItem> info = setup->getInfoItem();
};
