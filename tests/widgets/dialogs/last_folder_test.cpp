/*
 * Follows a remembered folder from the fallback to a stored choice and back after that choice was
 * deleted. Documents and the application settings are both replaced for the test, so it touches
 * neither the user's folders nor the stored settings.
 */
#include "widgets/dialogs/last_folder.h"

#include "framework/models/settings.h"
#include "framework/services/known_folders.h"
#include "support/temporary_folder.h"
#include "support/window_test.h"

using quor::String;

namespace {

class LastFolders : public WindowTest {};

TEST_F(LastFolders, AreUsedWhileTheyExist) {
    const TemporaryFolder folder;
    quor::overrideKnownFolder(quor::ProgramFolder::Documents, String((folder.path / "own").string()));
    quor::Settings settings;
    quor::setAppSettings(&settings);
    const String usual = quor::getDocumentsPath("Setups", false);
    EXPECT_EQ(quor::getLastFolder("last_setup", "Setups"), usual);
    // The fallback folder must exist by the time it is returned.
    EXPECT_TRUE(std::filesystem::is_directory(usual.toUtf8()));

    const std::filesystem::path chosen = folder.path / "chosen";
    create_directory(chosen);
    // The spaces around the path must be gone when it is read back.
    quor::setLastFolder("last_setup", " " + String(chosen.string()) + " ");
    EXPECT_EQ(quor::getLastFolder("last_setup", "Setups"), String(chosen.string()));
    remove(chosen);
    EXPECT_EQ(quor::getLastFolder("last_setup", "Setups"), usual);
    // The settings live on the stack, so the global pointer has to be reset before they are
    // destroyed.
    quor::setAppSettings(nullptr);
    quor::overrideKnownFolder(quor::ProgramFolder::Documents, {});
}

} // namespace
