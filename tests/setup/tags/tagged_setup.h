/*
 * Supplies a setup for tests whose user and shared data folders lie in a temporary folder, so that
 * no tag definitions of the real user get in. The overrides last as long as the object.
 */
#pragma once

#include "framework/services/known_folders.h"
#include "setup/model/open_setup.h"
#include "setup/model/setup_undo_scope.h"
#include "support/temporary_folder.h"

/// A new setup. The user has neither settings nor tags.
struct TaggedSetup : OpenSetup {
    TaggedSetup() {
        quor::overrideKnownFolder(quor::ProgramFolder::UserData, (folder.path / "user").native());
        quor::overrideKnownFolder(quor::ProgramFolder::SharedData, (folder.path / "shared").native());
    }
    ~TaggedSetup() {
        quor::overrideKnownFolder(quor::ProgramFolder::UserData, {});
        quor::overrideKnownFolder(quor::ProgramFolder::SharedData, {});
    }

    // The scope joins the changes into one undo step. Without tags, VID_TAGS gets no value at all,
    // which differs from an empty text.
    quor::RCPtr<SetupItem> addPage(uint16_t number, const quor::String& tags = {}) const {
        const SetupUndoScope scope(*setup, "Add page");
        quor::RCPtr<SetupItem> page = info->appendItem(TID_SCREEN_PAGES);
        page->insertValueT<uint16_t>(VID_IDNUM, number);
        if (!tags.empty()) page->setString(VID_TAGS, tags);
        return page;
    }
    std::string lastStep() const { return history.getText(history.currentIndex()).toUtf8(); }

    // As a member, the folder exists before the constructor body uses its path, and goes after the
    // destructor has reset the overrides.
    const TemporaryFolder folder;
};
