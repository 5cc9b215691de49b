/*
 * Creates nested folders such as "car/front/left" with their parents, and gives their shell paths
 * by the same relative names. The documents folder is replaced for the whole program, so two of
 * these objects must not live at once.
 */
#pragma once

#include <initializer_list>

#include "framework/base/paths.h"
#include "framework/services/known_folders.h"
#include "framework/services/shell_path.h"
#include "support/temporary_folder.h"

/// A temporary folder with some folders in it, which replaces the user's documents.
class DocumentsFolder : public TemporaryFolder {
  public:
    explicit DocumentsFolder(std::initializer_list<const char*> folders) {
        for (const char* name : folders) std::filesystem::create_directories(path / name);
        quor::overrideKnownFolder(quor::ProgramFolder::Documents, quor::fromSystemPath(path));
    }
    // Runs before the destructor of the base class, so the replacement doesn't outlast the
    // temporary folder.
    ~DocumentsFolder() { quor::overrideKnownFolder(quor::ProgramFolder::Documents, {}); }

    quor::ShellPath at(const char* name) const {
        return quor::ShellPath::at(quor::fromSystemPath(path / name));
    }
};
