/*
 * Saves setups, opens them with a progress display, and compares the hash of the tree that was
 * read with that of the tree in memory. A file that is gone has to end in an exception.
 */
#include "exchange/open_setup.h"

#include "setup/model/open_setup.h"
#include "setup/model/setup_file_errors.h"
#include "setup/model/setup_undo_scope.h"
#include "support/modal_dialog_test.h"
#include "support/temporary_folder.h"

namespace {

class SetupsToOpen : public ModalDialogTest, protected OpenSetup {
  protected:
    const TemporaryFolder folder;
    // Built from the folder, which therefore has to be declared first.
    const quor::String path = (folder.path / "a.jw24.qvn").string();
};

TEST_F(SetupsToOpen, AreTheSameWithAndWithoutProgress) {
    // The outputs add up, so the second file holds 3,001 of them.
    for (const int count : {1, 3'000}) {
        {
            const SetupUndoScope scope(*setup, "Add");
            for (int number = 0; number < count; ++number)
                info->appendItem(TID_OUTPUT)->setUtf8(VID_NAME, std::to_string(number));
        }
        setup->saveAs(path);
        const auto opened = openSetupWithProgress(frame, path);
        ASSERT_TRUE(opened);
        EXPECT_EQ(VM5_getTreeHash(opened->getRoot()->storeItem()),
                  VM5_getTreeHash(setup->getRoot()->storeItem()));
    }
    std::filesystem::remove(path.toUtf8());
    EXPECT_THROW(openSetupWithProgress(frame, path), InvalidSetupFileException);
}

} // namespace
