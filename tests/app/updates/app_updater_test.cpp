/*
 * Runs the update check against local servers that give prepared answers, from the feed to the
 * started installer. The first group of tests drives the downloader alone: an installer request is
 * followed by one for its signature, and the file counts only if size, checksum and signature
 * hold. The second group works through the notices, buttons and dialogs of a window. Both redirect
 * the Downloads folder to a temporary one and share one signing key, so key ring and signatures
 * match unless a test wants them not to.
 */
#include "app/updates/app_updater.h"

#include <fstream>

#include <wx/filename.h>
#include <wx/modalhook.h>

#include "app/updates/installer_download.h"
#include "app/updates/update_progress_dialog.h"
#include "framework/base/exception.h"
#include "framework/base/hex.h"
#include "framework/base/paths.h"
#include "framework/base/product.h"
#include "framework/models/settings.h"
#include "framework/services/digests.h"
#include "framework/services/files.h"
#include "framework/services/known_folders.h"
#include "support/http_server.h"
#include "support/modal_dialog_test.h"
#include "support/signing_key.h"
#include "widgets/buttons/button.h"
#include "widgets/dialogs/html_view.h"
#include "widgets/dialogs/notification.h"

using quor::String;

namespace {

// The script creates a file with its own path and ".started" appended, so a test can see in the
// folder that the installer ran.
const std::string program = "#!/bin/sh\ntouch \"$0.started\"\n";

// The length is taken from the body before a test cuts the answer, so a cut answer announces more
// than it sends.
std::string answer(const std::string& body) {
    return "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
}
const std::string notFound = "HTTP/1.1 404 Not Found\r\nContent-Length: 0\r\n\r\n";

// The key is made at the first call and then shared, as the key ring given to a checker has to fit
// the signatures made elsewhere in the tests.
const SigningKey& maker() {
    static const SigningKey key;
    return key;
}

// Signing works on files, so the content goes through a temporary one, and the signature is read
// from the ".sig" file beside it.
std::string signatureOf(const std::string& content, const SigningKey& key = maker()) {
    const TemporaryFolder folder;
    const auto file = folder.path / "file";
    std::ofstream(file) << content;
    key.sign(file);
    return quor::readFileBytes(quor::fromSystemPath(file) + ".sig");
}

std::string digestOf(const std::string& content) {
    return quor::toHexUpper(quor::Sha256::of(content));
}

class Updates : public ModalDialogTest {
  protected:
    Updates() {
        quor::overrideKnownFolder(quor::ProgramFolder::Downloads, quor::fromSystemPath(folder.path));
    }
    // This body runs before the members are destroyed, so the override ends while `folder` still
    // exists.
    ~Updates() override { quor::overrideKnownFolder(quor::ProgramFolder::Downloads, {}); }

    // The checksum is that of `program`, whatever the server sends. A server with another body
    // therefore causes a checksum error.
    AppUpdateItem offer(const HttpServer& server) const {
        return {.name = "Varneth",
                .version = "99.1",
                .installer = server.url(),
                .sha256 = digestOf(program),
                .filePath = quor::fromSystemPath(folder.path / "setup.run")};
    }
    /// Returns the error of a download, and collects its messages.
    String download(AppUpdateChecker& checker, const AppUpdateItem& item) {
        messages.clear();
        // An empty error means success, so a list is needed to tell a successful end from no end
        // at all.
        std::vector<String> ends;
        const auto running = checker.downloadAndCheckUpdate(item);
        // The handlers are connected after the start, so the expected messages have to come later,
        // from the event loop.
        running->message.connect([this](const String& text) { messages += text + "|"; });
        running->finished.connect([&](const AppUpdateItem& result) { ends.push_back(result.error); });
        EXPECT_TRUE(runUntil([&] { return !ends.empty(); }));
        wasThere = running->progress().wasAlreadyDownloaded;
        // The text "no end" equals no expected error, so a download that hangs can't pass for a
        // success.
        return ends.empty() ? "no end" : ends.front();
    }

    const TemporaryFolder folder;
    String messages;
    bool wasThere = false;
};

} // namespace

TEST_F(Updates, InstallersAreTheMakersOrNotStarted) {
    const std::string signature = answer(signatureOf(program));
    // `program` has 29 bytes. The second case cuts 9 from the end, so 20 arrive where 29 were
    // announced.
    const std::string sent = answer(program);
    const SigningKey stranger;
    // The answers are used in order: the installer, then its signature. With `sent` and `notFound`
    // the checksum fits but the signature request fails, hence "not signed". The case with a
    // length of 99000000000 sends only 7 bytes, so its error rests on the announced length.
    const struct {
        std::vector<std::string> answers;
        const char* error;
        const char* messages;
    } cases[] = {
        {{notFound}, "Request error: HTTP Status 404", ""},
        {{sent.substr(0, sent.size() - 9)}, "Request error: Transferred a partial file", ""},
        {{"HTTP/1.1 200 OK\r\nContent-Length: 99000000000\r\n\r\nendless"},
         "The download is too large for an installer.",
         ""},
        {{answer("#!/bin/sh\nrm -r ~\n"), signature},
         "The installer's checksum is wrong.",
         "Installer could not be verified|"},
        {{sent, notFound}, "The installer is not signed.", "Installer could not be verified|"},
        {{sent, answer(signatureOf(program, stranger))},
         "The installer signature is present but not trusted.",
         "Installer could not be verified|"},
        {{sent, answer(signatureOf("other"))},
         "Trust verification on the installer file failed with error code 01.",
         "Installer could not be verified|"},
        {{sent, signature}, "", "Download completed|"},
    };
    AppUpdateChecker checker(quor::fromSystemPath(maker().keyRing()));
    // The successful case has to stay last. All cases share one `filePath`, and a good file there
    // would be taken as already downloaded.
    for (const auto& each : cases) {
        HttpServer server(each.answers);
        const AppUpdateItem item = offer(server);
        EXPECT_EQ(download(checker, item), each.error);
        EXPECT_EQ(messages, std::string("Downloading update...|") + each.messages) << each.error;
        // An empty error text starts with a zero character, so the file has to be executable in
        // the successful case and in no other.
        EXPECT_EQ(wxFileName::IsFileExecutable(item.filePath), *each.error == 0) << each.error;
    }
}

TEST_F(Updates, AnInstallerIsFetchedOnce) {
    AppUpdateChecker checker(quor::fromSystemPath(maker().keyRing()));
    HttpServer server({answer(program), answer(signatureOf(program))});
    AppUpdateItem item = offer(server);
    EXPECT_EQ(download(checker, item), "");
    // The server's two answers are used up and nothing should listen on port 1, so success means
    // that the file on disk was taken.
    item.installer = "http://127.0.0.1:1/nobody";
    EXPECT_EQ(download(checker, item), "");
    EXPECT_EQ(messages, "File already downloaded.|");
    EXPECT_TRUE(wasThere);

    boost::asio::io_context context;
    // The acceptor listens but accepts and answers nothing, which keeps the download running for
    // the checks below. Port 0 lets the system choose a free port.
    const boost::asio::ip::tcp::acceptor silent(context, {boost::asio::ip::address_v4::loopback(), 0});
    item.installer = "http://127.0.0.1:" + std::to_string(silent.local_endpoint().port());
    // These bytes don't fit the checksum, so the file can't count as downloaded and a new request
    // starts.
    quor::writeFileBytes(item.filePath, "damaged");
    auto running = checker.downloadAndCheckUpdate(item);
    messages.clear();
    running->message.connect([this](const String& text) { messages = text; });
    ASSERT_TRUE(runUntil([&] { return !messages.empty(); }));
    EXPECT_THROW(checker.downloadAndCheckUpdate(item), AppUpdateAlreadyInProgressException);
    String error;
    // This listens to the checker and not to `running`, as the test gives up `running` before the
    // end is reported.
    checker.downloadFinished.connect([&](const AppUpdateItem& result) { error = result.error; });
    running->cancel();
    running.reset();
    EXPECT_TRUE(runUntil([&] { return !error.empty(); }));
    EXPECT_EQ(quor::readFileBytes(item.filePath), "damaged") << "half an installer took its place";
    item.installer = "nowhere";
    quor::deleteFile(item.filePath);
    EXPECT_THROW(checker.downloadAndCheckUpdate(item), quor::Exception);
    item.sha256 = "";
    EXPECT_THROW(checker.downloadAndCheckUpdate(item), quor::Exception);
}

namespace {

class Updaters : public Updates {
  protected:
    Updaters() {
        qwx::NotificationController::instance().setMainWindow(frame);
        // Another test stores false here, which would turn off the automatic checks of the next
        // one.
        quor::appSettings().removeValue("updates/enabled");
    }

    // The feed offers `program` with its right checksum, so a test chooses success or failure by
    // what `files` answers.
    static std::string feed(const char* version, const HttpServer& files) {
        return answer(std::string("<update name='Varneth' version='") + version + "' installer='" +
                      files.url() + "' sha256='" + digestOf(program) +
                      "'><whats_new><h3>Faster</h3><ul><li>Large setups open in half the time.</li>"
                      "<li>Gauges are drawn at 60 Hz.</li></ul></whats_new></update>");
    }
    /// Returns the text of the newest notification; empty if there is none.
    std::string notice() const {
        // New children are added at the end of the list, so the search runs backwards to meet the
        // newest notification first.
        for (auto child = frame->GetChildren().rbegin(); child != frame->GetChildren().rend(); ++child)
            if (auto* const text =
                    dynamic_cast<qwx::HtmlView*>(wxWindow::FindWindowByName(wxS("htmlWindow"), *child)))
                return String(text->ToText()).toUtf8();
        return {};
    }
    // The search covers all descendants of `frame`, including the progress dialog. A failed
    // assertion leaves only this function, and the calling test goes on.
    void pressButton(const char* label) const {
        auto* const window = wxWindow::FindWindowByLabel(String(label), frame);
        ASSERT_TRUE(window) << label;
        dynamic_cast<qwx::Button&>(*window).press();
    }

    AppUpdater updater{*frame, quor::fromSystemPath(maker().keyRing())};
};

/// Runs a function just before each dialog opens.
class BeforeDialog final : public wxModalDialogHook {
  public:
    explicit BeforeDialog(std::function<void()> function) : function(std::move(function)) { Register(); }
    ~BeforeDialog() override { Unregister(); }

  private:
    int Enter(wxDialog*) override {
        // The function runs while the dialog isn't shown yet. Returning wxID_NONE lets it open;
        // another value would become its result without showing it.
        function();
        return wxID_NONE;
    }

    const std::function<void()> function;
};

} // namespace

TEST_F(Updaters, LeadFromANoticeToTheInstaller) {
    HttpServer files({answer(program), answer(signatureOf(program))});
    HttpServer server({feed("99.1", files)});
    bool isClosing = false;
    frame->Bind(wxEVT_CLOSE_WINDOW, [&](wxCloseEvent& event) {
        isClosing = true;
        // The veto keeps the window for the rest of the test, while `isClosing` tells that the
        // updater asked it to close.
        event.Veto();
    });
    updater.checkForUpdatesAuto(server.url());
    ASSERT_TRUE(runUntil([this] { return !notice().empty(); }));
    EXPECT_NE(notice().find("Varneth version 99.1 is available to download."), std::string::npos) << notice();
    settle();
    keepPicture(*frame, "update_notice");
    pressButton("Download && Install Update...");
    auto* const dialog = wxWindow::FindWindowByName(wxS("AppUpdaterProgressDialog"), frame);
    ASSERT_TRUE(dialog);
    // The OK button stays hidden until the installer may be started.
    ASSERT_TRUE(runUntil([&] { return dialog->FindWindow(wxID_OK)->IsShown(); }));
    settle();
    keepPicture(*dialog, "update_ready");
    pressButton("Install");
    EXPECT_TRUE(runUntil([&] { return isClosing; }));
    // The name is made from the feed's name and version, and the script adds ".started" to its own
    // path.
    const auto started = folder.path / "Setup Varneth 99.1 Update.run.started";
    EXPECT_TRUE(runUntil([&] { return std::filesystem::exists(started); }));
}

TEST_F(Updaters, InstallNothingThatFailed) {
    // The installer itself is intact here and only its signature belongs to other content, so the
    // last check has to stop it.
    HttpServer files({answer(program), answer(signatureOf("other"))});
    HttpServer server({feed("99.1", files)});
    updater.checkForUpdatesAuto(server.url());
    ASSERT_TRUE(runUntil([this] { return !notice().empty(); }));
    pressButton("Download && Install Update...");
    auto* const dialog = wxWindow::FindWindowByName(wxS("AppUpdaterProgressDialog"), frame);
    ASSERT_TRUE(dialog);
    ASSERT_TRUE(runUntil([&] { return wxWindow::FindWindowByLabel(wxS("Download Failed"), dialog); }));
    settle();
    keepPicture(*dialog, "update_failed");
    // This accepts without a button, and a failed download must neither start anything nor close
    // the dialog.
    dynamic_cast<qwx::Dialog&>(*dialog).accept();
    EXPECT_TRUE(dialog->IsShown());
    pressButton("Close");
    EXPECT_TRUE(
        runUntil([&] { return !wxWindow::FindWindowByName(wxS("AppUpdaterProgressDialog"), frame); }));
}

TEST_F(Updaters, AnswerWhoeverAsks) {
    const struct {
        std::string answer;
        const char* notice;
    } cases[] = {
        {answer("<update version='" + std::string(quor::product::version) + "'/>"),
         "You are already up to date."},
        {answer("<html>Log in</html>"), "The update server's answer names no version."},
        {notFound, "Request error: HTTP Status 404"},
    };
    for (const auto& each : cases) {
        HttpServer server({each.answer});
        const auto isTold = [&] { return notice().find(each.notice) != std::string::npos; };
        updater.checkForUpdates(server.url());
        // This call comes while the first check still waits for its answer, and the notice has to
        // be that of the first.
        updater.checkForUpdates("http://127.0.0.1:1/ignored");
        EXPECT_TRUE(runUntil(isTold)) << notice();
    }
}

TEST_F(Updaters, AskAndRememberWhetherToLookAgain) {
    // No answers are prepared, as the test ends before a download.
    HttpServer files({});
    HttpServer server({feed("99.1", files)});
    BeforeDialog question([this] {
        inNextDialog([this](wxDialog& dialog) {
            keepPicture(dialog, "update_question");
            auto* const box = wxWindow::FindWindowByLabel(wxS("Check for updates automatically"), &dialog);
            ASSERT_TRUE(box);
            // The click goes near the left edge, where the box is drawn. The choice has to be
            // stored even though Escape then closes the question.
            click(*box, {8, box->GetSize().y / 2});
            press(WXK_ESCAPE);
        });
    });
    updater.checkForUpdates(server.url());
    // A missing value counts as true, so the wait ends only when false has been stored.
    EXPECT_TRUE(runUntil([] { return !quor::appSettings().getValue("updates/enabled", true).toBool(); }));
    updater.checkForUpdatesAuto("no URL, which would throw");
}
