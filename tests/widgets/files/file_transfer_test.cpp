/*
 * Checks copying and moving of files, directly and over the clipboard, along with the questions
 * and messages that come up on the way. A transfer returns only when it is done, so a test sets
 * the answer to a dialog before it starts one. Every file of the fixture contains the name of the
 * folder it began in, so its content tells afterwards which of two files with the same name has
 * survived.
 */
#include "widgets/files/file_transfer.h"

#include <filesystem>
#include <fstream>

#include <wx/process.h>
#include <wx/utils.h>

#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "support/modal_dialog_test.h"
#include "support/temporary_folder.h"

namespace {

namespace fs = std::filesystem;
using quor::FileTransfer;
using quor::String;
using quor::StringList;

/// The folders "from" and "to". Each has a file "a", and a folder "inner" with a file "b".
class FileTransfers : public ModalDialogTest {
  protected:
    void SetUp() override {
        for (const char* place : {"from", "to"}) {
            quor::createDirectories(at(place) + "/inner");
            for (const char* name : {"/a", "/inner/b"}) quor::writeFileBytes(at(place) + name, place);
        }
    }

    String at(const char* name) const { return quor::fromSystemPath(folder.path / name); }
    std::string content(const char* name) const { return quor::readFileBytes(at(name)); }
    // Answers one dialog, by ending it with the code of the wanted choice. Call it again before
    // each transfer that will ask.
    void answerNext(int choice) {
        inNextDialog([choice](wxDialog& dialog) { dialog.EndModal(choice); });
    }

    const TemporaryFolder folder;
};

TEST_F(FileTransfers, TakeFilesOfAnyNameOverTheClipboard) {
    // The name has a byte that isn't valid UTF-8, a literal "%20", a line break and a valid
    // two-byte character. In a list of URLs each of them must be escaped and restored exactly.
    const String odd = quor::fromSystemPath(folder.path / "caf\xe9 %20\n\xc3\xbc");
    quor::writeFileBytes(odd, "odd");
    qwx::putFilesOnClipboard({{at("from/a"), odd}, FileTransfer::Move});
    EXPECT_TRUE(runUntil([] { return qwx::canPasteFiles(); }));
    const auto files = qwx::filesOnClipboard();
    ASSERT_TRUE(files);
    EXPECT_EQ(files->kind, FileTransfer::Move);
    EXPECT_EQ(files->paths, StringList({at("from/a"), odd}));

    // The formats that file managers and other programs read.
    const std::string url = "file://" + folder.path.string() + "/from/a";
    for (const char* format : {"x-special/gnome-copied-files", "text/uri-list"}) {
        wxArrayString lines;
        // xclip is another process and asks this one for the contents, so events must still be
        // handled while it runs, as wxExecute does when it waits.
        wxExecute(String("xclip -selection clipboard -o -t ") + format, lines);
        EXPECT_NE(lines.Index(wxString::FromUTF8(url)), wxNOT_FOUND) << format;
    }

    EXPECT_TRUE(qwx::pasteFiles(frame, at("to/inner")));
    EXPECT_EQ(content("to/inner/a"), "from");
    EXPECT_EQ(quor::readFileBytes(quor::appendPath(at("to/inner"), quor::fileName(odd))), "odd");
    // The clipboard carries the kind along with the paths, so pasting moves the files and the
    // original is gone.
    EXPECT_FALSE(quor::pathExists(odd));
}

TEST_F(FileTransfers, AskAboutEachFileWhoseNameIsTaken) {
    answerNext(wxID_CANCEL);
    EXPECT_FALSE(qwx::transferFiles(frame, FileTransfer::Move, {at("from/a")}, at("to")));
    EXPECT_EQ(content("from/a"), "from");

    // Skipping a file still counts as success, whereas cancelling above gives false. Neither
    // touches a file.
    answerNext(wxID_IGNORE);
    EXPECT_TRUE(qwx::transferFiles(frame, FileTransfer::Move, {at("from/a")}, at("to")));
    EXPECT_EQ(content("from/a"), "from");
    EXPECT_EQ(content("to/a"), "to");

    // Keeps both files: the new one takes the next free name, "a (1)".
    answerNext(wxID_COPY);
    EXPECT_TRUE(qwx::transferFiles(frame, FileTransfer::Copy, {at("from/a")}, at("to")));
    EXPECT_EQ(content("to/a (1)"), "from");
    EXPECT_EQ(content("to/a"), "to");

    answerNext(wxID_REPLACE);
    EXPECT_TRUE(qwx::transferFiles(frame, FileTransfer::Move, {at("from/a")}, at("to")));
    EXPECT_EQ(content("to/a"), "from");
    EXPECT_FALSE(quor::pathExists(at("from/a")));
}

TEST_F(FileTransfers, MakeOneFolderOfTwo) {
    quor::writeFileBytes(at("from/inner/c"), "from");
    // This one answer covers the whole folder. "b" exists on both sides and is replaced without
    // another question, and "c" is simply added.
    answerNext(wxID_REPLACE);
    EXPECT_TRUE(qwx::transferFiles(frame, FileTransfer::Move, {at("from/inner")}, at("to")));
    EXPECT_EQ(content("to/inner/b"), "from");
    EXPECT_EQ(content("to/inner/c"), "from");
    EXPECT_FALSE(quor::pathExists(at("from/inner")));
}

TEST_F(FileTransfers, CopyBesideTheOriginal) {
    EXPECT_TRUE(qwx::transferFiles(frame, FileTransfer::Copy, {at("from/a")}, at("from")));
    EXPECT_EQ(content("from/a (1)"), "from");
    // "a (1)" is taken, so the two copies become "a (2)" and "a (3)"; the number is counted on and
    // not appended as "a (1) (1)".
    EXPECT_TRUE(qwx::transferFiles(frame, FileTransfer::Copy, {at("from/a"), at("from/a (1)")}, at("from")));
    EXPECT_EQ(content("from/a (2)") + content("from/a (3)"), "fromfrom");
}

TEST_F(FileTransfers, TellWhyTheyFail) {
    bool isTold = false;
    inNextNativeDialog([&](GtkDialog*) {
        isTold = true;
        press(WXK_RETURN);
    });
    EXPECT_FALSE(qwx::transferFiles(frame, FileTransfer::Move, {at("from/missing")}, at("to")));
    EXPECT_TRUE(isTold);
}

TEST_F(FileTransfers, CanBeEndedWhenTheyTakeLong) {
    shortWork = {};
    constexpr int files = 20000;
    // Each temporary stream creates an empty file and closes it at once. Copying so many takes
    // long enough for the progress dialog to come up.
    for (int file = 0; file < files; ++file) std::ofstream(folder.path / "from/inner" / std::to_string(file));
    inNextDialog([&](wxDialog& dialog) {
        keepPicture(dialog, "file_transfer");
        press(WXK_ESCAPE);
    });
    EXPECT_FALSE(qwx::transferFiles(frame, FileTransfer::Copy, {at("from")}, at("to/inner")));
    // Ending the transfer also removes what was copied so far. Only the "b" of the fixture
    // remains, hence the count of 1.
    EXPECT_FALSE(quor::pathExists(at("to/inner/from")));
    EXPECT_EQ(std::distance(fs::directory_iterator(folder.path / "to/inner"), {}), 1);
}

TEST_F(FileTransfers, ChooseTheFolderOfADrop) {
    // A drop on a file goes to the folder that holds it, so "to/a" gives "to". The drop is refused
    // as a whole if there are no files, if one of them is already in that folder, or if a folder
    // would go into itself or below itself, like "from" into "from/inner".
    const struct {
        const char* target;
        StringList files;
        const char* folder; // null if the drop is refused
    } drops[] = {
        {"to", {at("from/a"), at("from/inner")}, "to"},
        {"to/a", {at("from/a")}, "to"},
        {"to", {}, nullptr},
        {"from", {at("to/a"), at("from/a")}, nullptr},
        {"from/a", {at("from/inner")}, nullptr},
        {"from/inner", {at("to/a"), at("from/inner")}, nullptr},
        {"from/inner", {at("from")}, nullptr},
    };
    for (const auto& drop : drops) {
        const auto folder = qwx::dropFolder(quor::ShellPath::at(at(drop.target)), drop.files);
        EXPECT_EQ(folder, drop.folder ? std::optional(at(drop.folder)) : std::nullopt) << drop.target;
    }
    EXPECT_FALSE(qwx::dropFolder(quor::ShellPath::top(), {at("from/a")}));
}

} // namespace
