/*
 * Opens the prompt for files that really exist in a temporary folder and checks the name proposed
 * for a copy, the answer that Return gives and the answer meant for several files. Each dialog's
 * input is prepared before showFileConflictPrompt, which blocks until the prompt is answered.
 */
#include "widgets/dialogs/file_conflict_prompt.h"

#include <fstream>

#include "support/modal_dialog_test.h"
#include "support/temporary_folder.h"

namespace {

using namespace qwx::msgbox;

class FileConflictPrompts : public ModalDialogTest {
  protected:
    const TemporaryFolder folder;

    // Writes one byte so that the file exists; the temporary stream closes it before the path is
    // returned.
    quor::String existing(const char* name) const {
        std::ofstream(folder.path / name).put('x');
        return (folder.path / name).string();
    }
};

TEST_F(FileConflictPrompts, OfferAFreeNameForACopy) {
    // With "dash.vds" and "dash (1).vds" both taken, the first free name is "dash (2).vds".
    existing("dash (1).vds");
    const FileConflictPrompt prompt(existing("dash.vds"));
    EXPECT_EQ(prompt.content, "dash.vds");
    EXPECT_EQ(prompt.copyPath, (folder.path / "dash (2).vds").string());
}

TEST_F(FileConflictPrompts, ProposeToSkipWhereThatIsAllowed) {
    FileConflictPrompt prompt(existing("dash.vds"));
    for (const bool allowSkip : {true, false}) {
        prompt.allowSkip = allowSkip;
        inNextDialog([&](wxDialog& dialog) {
            keepPicture(dialog, "file_conflict");
            press(WXK_RETURN);
        });
        const auto answer = showFileConflictPrompt(prompt, frame);
        // Return picks the default button: skipping where it is allowed, otherwise replacing.
        EXPECT_EQ(answer.choice, allowSkip ? wxID_IGNORE : wxID_REPLACE);
        EXPECT_FALSE(answer.appliesToAll);
    }
}

TEST_F(FileConflictPrompts, MayBeAnsweredForAllFiles) {
    inNextDialog([&](wxDialog& dialog) {
        click(*dialog.FindWindow(wxString(L"check")), {8, 8});
        click(*dialog.FindWindow(wxID_COPY));
    });
    const auto answer =
        showFileConflictPrompt(FileConflictPrompt(existing("dash.vds")), frame, ConflictScope::SeveralFiles);
    EXPECT_EQ(answer.choice, wxID_COPY);
    EXPECT_TRUE(answer.appliesToAll);
}

} // namespace
