/*
 * Installs definition files through handlers that share a manifest on disk, and checks the copies,
 * the entries, the messages and the failures. Everything happens in a temporary folder: its
 * subfolder "in" holds the sources, and the manifest and copies lie below "QUOR". Several handlers
 * on the same manifest stand for several programs, and one test really forks some. Folder watchers
 * install and uninstall in the background, so tests with them run the event loop until the
 * expected entries appear.
 */
#include "ecu/install/ecu_install_handler.h"

#include <sys/wait.h>
#include <unistd.h>

#include <csignal>

#include <gmock/gmock.h>

#include "ecu/archive/qin_archive.h"
#include "ecu/install/definition_folder_watcher.h"
#include "ecu/install/setup_failure.h"
#include "ecu/model/qin.h"
#include "ecu/python.h"
#include "ecu/qin/qin_file.h"
#include "framework/base/paths.h"
#include "framework/log_lines.h"
#include "framework/services/files.h"
#include "framework/services/known_folders.h"
#include "support/thrown_message.h"
#include "support/ui_thread.h"

using namespace quorcom;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;
namespace fs = std::filesystem;

namespace {

class EcuInstall : public UiThread {
  protected:
    // Both known folders have to be redirected before a test asks for manifestFilePath(), or it
    // would work on the installations of the user who runs it.
    EcuInstall() {
        for (const auto kind : {quor::ProgramFolder::UserData, quor::ProgramFolder::SharedData})
            quor::overrideKnownFolder(kind, folder.path.string());
        fs::create_directory(folder.path / "in");
    }

    String path(const std::string& name) const { return (folder.path / "in" / name).string(); }
    String write(const std::string& name, const std::string& bytes) const {
        quor::writeFileBytes(path(name), bytes);
        return path(name);
    }
    // The remark changes the bytes and thereby the digest, but not the name and version that make
    // up the identity.
    static std::string definition(const String& name, const String& version, const String& remark = {}) {
        Qin qin;
        qin.name = name;
        qin.version = version;
        qin.profileText = remark;
        QinArchive archive(QinVersion::Newest);
        writeQin(archive, qin);
        return std::string(archive.contents());
    }
    // The names are sorted because the order of entries doesn't matter here. Duplicates stay: two
    // versions installed from the same path give its name twice.
    static quor::StringList originsIn(const EcuInstallHandler& handler) {
        quor::StringList names;
        for (const EcuInstallation& each : handler.installations())
            names.push_back(quor::fileName(each.originalPath));
        std::ranges::sort(names);
        return names;
    }

    const TemporaryFolder folder;
    // The blank at the end is deliberate. The test definitions have the version "1.00", and both
    // have to count as the same identity.
    const EcuIdentity alpha = EcuIdentity::ofQin("ALPHA", "1.00 ");
};

} // namespace

TEST_F(EcuInstall, CopiesAFileUnderItsDigestAndOthersFindIt) {
    EcuInstallHandler handler(manifestFilePath()), other(manifestFilePath());
    EXPECT_EQ(manifestFilePath(), (folder.path / "QUOR/v4_00/ecu_installations.xml").string());
    // This makes the second handler read the manifest while it is empty. It must later notice what
    // the first one has written, instead of answering from memory.
    EXPECT_EQ(other.installedDefinitionPath(alpha), "");
    // Delivers what is still pending, so that the counter below starts without older
    // notifications.
    runPosted();
    int changes = 0;
    quor::StringList messages;
    handler.changed.connect([&] { ++changes; });
    handler.message.connect([&](const String& text) { messages.push_back(text); });

    const auto installed =
        handler.install({.originalPath = write("a.qin", definition("ALPHA", "1.00")), .identity = alpha});
    const std::string digest = linesOfCommand(folder, "sha1sum in/a.qin").at(0).substr(0, 40);
    EXPECT_EQ(installed->fileName, "a-" + digest + ".qin");
    EXPECT_EQ(other.installedDefinitionPath(alpha),
              (folder.path / "QUOR/QIN").string() + "/a-" + digest + ".qin");
    EXPECT_EQ(other.findInstalled(alpha), installed);
    EXPECT_TRUE(other.isDefinitionInstalled(alpha) && other.isInstalledFile(installed->fullPath()));
    EXPECT_FALSE(other.isDefinitionInstalled(EcuIdentity::ofQin("ALPHA", "2.00 ")));
    // The signal is posted and not emitted within install(), so it arrives with the next run of
    // the event loop.
    EXPECT_EQ(changes, 0);
    runPosted();
    EXPECT_EQ(changes, 1);
    EXPECT_THAT(messages, ElementsAre("Installing ECU Definition for ALPHA-1.00: a-" + digest + ".qin"));

    handler.uninstall({.identity = EcuIdentity::ofQin("BETA", "1")});
    runPosted();
    EXPECT_EQ(changes, 1);
    handler.uninstall({.identity = alpha});
    EXPECT_FALSE(other.findInstalled(alpha));
    // A file whose name is already its digest keeps that name and doesn't get the digest a second
    // time.
    EXPECT_EQ(
        handler.install({.originalPath = write(digest + ".qin", definition("ALPHA", "1.00"))})->fileName,
        digest + ".qin");
    // The entry outlives its file: the definition no longer counts as installed, but
    // removeMissingInstallations() is needed to drop the entry.
    fs::remove(folder.path / "QUOR/QIN" / (digest + ".qin"));
    EXPECT_FALSE(handler.isDefinitionInstalled(alpha));
    handler.removeMissingInstallations();
    EXPECT_TRUE(handler.installations().empty());
}

TEST_F(EcuInstall, SkipsWhatIsInstalledAndAsksBeforeOverwriting) {
    EcuInstallHandler handler(manifestFilePath());
    // Both have the same identity but different digests. The first is skipped when it comes again;
    // the revised one is skipped only on request and otherwise takes over the entry.
    const EcuInstallation same{.originalPath = write("a.qin", definition("ALPHA", "1.00"))},
        revised{.originalPath = write("b.qin", definition("ALPHA", "1.00", "revised"))};
    const LogLines log;
    EXPECT_FALSE(handler.install(same)->skipped);
    EXPECT_TRUE(handler.install(same)->skipped);
    EXPECT_TRUE(handler.install(revised, {.skipsInstalled = true})->skipped);
    EXPECT_FALSE(handler.install(revised)->skipped);
    EXPECT_THAT(originsIn(handler), ElementsAre("b.qin"));
    handler.uninstall({.identity = alpha});
    // A refusal is not an error: install() returns nothing, and the manifest gets no entry.
    EXPECT_FALSE(handler.install(same, {.mayOverwrite = [](const String&) { return false; }}));
    EXPECT_TRUE(handler.installations().empty());
    for (const char* const line : {"Copying ECU definition to: /", "a.qin already installed - skipping",
                                   "ECU Definition already installed for ALPHA-1.00 - skipped",
                                   "Un-installing ECU Definition for ALPHA-1.00: b-",
                                   "ECU definition not installed (overwrite==false): /"})
        EXPECT_THAT(log.lines, Contains(HasSubstr(line)));
}

TEST_F(EcuInstall, TellsWhyItFails) {
    EcuInstallHandler handler(manifestFilePath());
    const auto failure = [&](const EcuInstallation& request) {
        return messageThrownBy<quor::Exception>([&] { handler.install(request); });
    };
    const String beta = write("b.qin", definition("BETA", "2"));
    EXPECT_EQ(failure({}), "Expected original_path field to be set");
    EXPECT_EQ(failure({.fileName = "b", .originalPath = beta}), "Did not expect filename field to be set");
    // This device can be opened but has no end, so it has to be refused before its contents are
    // read.
    EXPECT_EQ(failure({.originalPath = "/dev/zero"}),
              "Could not install ECU definition file.  '/dev/zero' is not a valid file.");
    EXPECT_EQ(failure({.originalPath = beta, .identity = alpha}),
              "ECU definition file identity \"BETA-2\" does not match expected identity \"ALPHA-1.00\".");
    // A folder with something in it occupies the name that the copy would get, so the copy can
    // neither be created nor replace it.
    fs::create_directories(fs::path(installationFolder().toUtf8()) /
                           ("b-" + definitionFileDigest(beta) + ".qin") / "inside");
    EXPECT_THAT(failure({.originalPath = beta}),
                StartsWith("Could not install ECU definition file.  Failed copying file from '/"));
    EXPECT_TRUE(handler.installations().empty());
    EXPECT_THAT(messageThrownBy<SetupFailure>([&] { EcuInstallHandler(path("no/folder.xml")).reload(); }),
                StartsWith("Could not write ECU installations file " + path("no/folder.xml: ").toUtf8()));
}

TEST_F(EcuInstall, ADamagedManifestIsSetAside) {
    // The first text is well-formed but has a revision that isn't accepted, and the second breaks
    // off within a tag. Both have to be treated alike.
    for (const char* const text : {"<installations revision='12'/>", "<installations><ecu"}) {
        quor::writeFileBytes(manifestFilePath(), text);
        try {
            EcuInstallHandler(manifestFilePath()).reload();
            ADD_FAILURE() << text;
        } catch (const SetupFailure& failure) {
            EXPECT_EQ(failure.message(), "Corrupted ECU Installation Manifest");
            EXPECT_THAT(failure.details().toUtf8(),
                        HasSubstr("ecu_installations.xml.corrupted\".\n\nThis will clear"));
        }
        EXPECT_EQ(quor::readFileBytes(manifestFilePath() + ".corrupted"), text);
        // After the failure the damaged file is out of the way, so the next handler starts with an
        // empty manifest instead of failing again.
        EXPECT_FALSE(EcuInstallHandler(manifestFilePath()).findInstalled(alpha));
    }
}

TEST_F(EcuInstall, OldManifestsAreReadAndTheNewestCandidateWins) {
    const auto now = fs::file_time_type::clock::now();
    // Two entries have the same identity, and the second one is found below, as its original path
    // shows.
    std::string text =
        "<installations><ecu name='ALPHA ' version='1.00 ' filename='lost.qin'/>"
        "<ecu name='ALPHA ' version='1.00 ' filename='a.qin' origpath='C:\\a.qin' check_updates='false'/>";
    // All three belong to project P. The file q is the newest with one hour, so it wins when
    // nothing else decides. A matching EPK prefers p, although it is the oldest, and an install
    // path prefers r; that path takes a detour through ".." and must still be recognized.
    for (const auto& [name, hours, epk] : {std::tuple("p", 3, ",EPK:e"), {"q", 1, ""}, {"r", 2, ""}}) {
        fs::last_write_time(write(name, "").toUtf8(), now - std::chrono::hours(hours));
        text += std::string("<ecu version='") + name + "' filename='" + path(name).toUtf8() +
                "' origpath='{ProjectName:P" + epk + "}'/>";
    }
    const auto manifest = InstallationManifest::fromXml(text + "</installations>");
    const auto find = [&](const std::string& json) {
        EcuIdentity identity;
        identity.parseJsonText(json);
        return quor::fileName(manifest.findByIdentity(identity)->fileName);
    };
    const EcuInstallation& old = *manifest.findByIdentity(alpha);
    EXPECT_EQ(old.identity.toJsonText(),
              R"({"Name":"ALPHA ","Version":"1.00 ","DefinitionType":"qin","OriginalPath":"C:\\a.qin"})");
    EXPECT_EQ(old.originalPath, "C:\\a.qin");
    EXPECT_FALSE(old.checkUpdates);
    EXPECT_EQ(find("{ProjectName:P}"), "q");
    EXPECT_EQ(find("{ProjectName:P,EPK:e}"), "p");
    EXPECT_EQ(find("{ProjectName:P,InstallPath:'" + path("../in/r").toUtf8() + "'}"), "r");
    EXPECT_EQ(InstallationManifest::fromXml(manifest.toXml()).installations(), manifest.installations());
}

TEST_F(EcuInstall, NamelessDefinitionsInPlaceAreEntriesOfTheirOwn) {
    EcuInstallHandler handler(manifestFilePath(), true);
    EXPECT_EQ(handler.install({.originalPath = write("a.a2l", "one")})->fullPath(), path("a.a2l"));
    handler.install({.originalPath = write("b.ecudef", "two")});
    // These files have no name inside, so the path tells them apart: changed contents at the same
    // path replace the entry, while other files get their own.
    handler.install({.originalPath = write("a.a2l", "changed")});
    EXPECT_THAT(originsIn(handler), ElementsAre("a.a2l", "b.ecudef"));
    // The request overrides the handler's setting, so this file is copied although the handler
    // works in place.
    EXPECT_NE(
        handler.install({.originalPath = write("c.a2l", "three")}, {.isNeverInPlace = true})->fullPath(),
        path("c.a2l"));
}

TEST_F(EcuInstall, AnyNameLeavesTheManifestWellFormed) {
    EcuInstallHandler handler(manifestFilePath());
    const auto installed =
        handler.install({.originalPath = write("<a> & \"b\".qin", definition("A\1<&\n\"é", "1"))});
    linesOfCommand(folder, "xmllint --noout QUOR/v4_00/ecu_installations.xml");
    EcuInstallHandler other(manifestFilePath());
    EXPECT_EQ(other.findInstalled(installed->identity), installed);
    other.uninstall(*installed);
    EXPECT_TRUE(other.installations().empty());
}

TEST_F(EcuInstall, ProgramsThatInstallAtOnceLoseNothing) {
    constexpr int programs = 8;
    const int each = std::getenv("VARNETH_MANY_INSTALLS") ? 100 : 8;
    const auto nameOf = [](int program, int number) {
        return std::to_string(program) + "-" + std::to_string(number);
    };
    for (int program = 0; program < programs; ++program)
        for (int number = 0; number < each; ++number)
            write(nameOf(program, number) + ".qin", definition(nameOf(program, number), "1"));
    // Serves as a signal without data. Each child inherits the writing end and closes it after its
    // first install, or the child to be killed after its fifth of eight. The parent's read()
    // returns 0 once the last copy is closed, so by then all children are at work. A child that
    // fails closes its copy by exiting, so the parent can't hang.
    int isHalfWay[2];
    ASSERT_EQ(pipe(isHalfWay), 0);
    std::vector<pid_t> children;
    for (int program = 0; program < programs; ++program) {
        children.push_back(fork());
        ASSERT_GE(children.back(), 0);
        if (children.back() != 0) continue;
        try {
            EcuInstallHandler handler(manifestFilePath());
            for (int number = 0; number < each; ++number) {
                handler.install({.originalPath = path(nameOf(program, number) + ".qin")});
                if (program == 0 && number == each / 2) close(isHalfWay[1]);
                if (program != 0 && number == 0) close(isHalfWay[1]);
            }
        } catch (...) {
            // A child must not return into the test runner or run the parent's cleanup, which
            // would remove the shared temporary folder.
            _exit(1);
        }
        _exit(0);
    }
    close(isHalfWay[1]);
    char nothing;
    EXPECT_EQ(read(isHalfWay[0], &nothing, 1), 0);
    close(isHalfWay[0]);
    // The child can die in the midst of a change, and the others must neither hang nor lose
    // entries through that. Its own exit status is ignored below.
    kill(children[0], SIGKILL);
    for (const pid_t child : children) {
        int status = -1;
        waitpid(child, &status, 0);
        EXPECT_TRUE(child == children[0] || status == 0);
    }
    const quor::StringList listed = originsIn(EcuInstallHandler(manifestFilePath()));
    // Starts at 1, since the killed program may not have got to all its files.
    for (int program = 1; program < programs; ++program)
        for (int number = 0; number < each; ++number)
            EXPECT_THAT(listed, Contains(nameOf(program, number) + ".qin"));
    linesOfCommand(folder, "xmllint --noout QUOR/v4_00/ecu_installations.xml");
    // Every file under a final name must have the digest that the name states, so a copy cut short
    // by the kill must not be left under such a name.
    for (const std::string& line : linesOfCommand(folder, "sha1sum QUOR/QIN/*.qin"))
        EXPECT_TRUE(line.ends_with("-" + line.substr(0, 40) + ".qin")) << line;
}

TEST_F(EcuInstall, AWatchedFolderAndTheManifestStayInStep) {
    EcuInstallHandler handler(manifestFilePath());
    // Both the copy and the source are gone before the watcher starts, so its first pass has to
    // drop this entry; it is missing in the first list expected below.
    fs::remove(handler.install({.originalPath = write("gone.a2l", "gone")})->fullPath().toUtf8());
    fs::remove(path("gone.a2l").toUtf8());
    // The file gets its contents and its time outside the watched folder and is then renamed into
    // it, so the watcher can't see it half written.
    const auto moveIn = [&](const std::string& name, const std::string& bytes, int hours) {
        std::ofstream(folder.path / name) << bytes;
        fs::last_write_time(folder.path / name, fs::file_time_type::clock::now() - std::chrono::hours(hours));
        fs::rename(folder.path / name, folder.path / "in" / name);
    };
    const auto comesTo = [&](const quor::StringList& origins) {
        return runUntil([&] { return originsIn(handler) == origins; });
    };
    moveIn("a.qin", definition("ALPHA", "1.00"), 2);
    const DefinitionFolderWatcher watcher(handler, (folder.path / "in").string());
    EXPECT_TRUE(comesTo({"a.qin"}));
    moveIn("b.a2l", "two", 2);
    moveIn("a.qin", definition("ALPHA", "2.00"), 1);
    // The second a.qin replaced the first on disk, but has another version and thus another
    // identity. Both entries remain until the file is removed, and then both go.
    EXPECT_TRUE(comesTo({"a.qin", "a.qin", "b.a2l"}));
    fs::remove(path("a.qin").toUtf8());
    EXPECT_TRUE(comesTo({"b.a2l"}));
}

TEST_F(EcuInstall, AFolderThatCannotBeReadUninstallsNothing) {
    EcuInstallHandler handler(manifestFilePath(), true);
    write("a.a2l", "one");
    const fs::path link = folder.path / "link";
    fs::create_directory_symlink("in", link);
    const DefinitionFolderWatcher watcher(handler, link.string());
    ASSERT_TRUE(runUntil([&] { return handler.installations().size() == 1 && watcher.isIdle(); }));
    // For a while, the link leads to a file, so that the folder can't be listed.
    fs::remove(link);
    fs::create_symlink("in/a.a2l", link);
    write("b.a2l", "two");
    // One watcher loses its folder and this one starts without being able to list it. Neither may
    // take the failure for an empty folder, which would uninstall a.a2l.
    const DefinitionFolderWatcher latecomer(handler, link.string());
    ASSERT_TRUE(runUntil([&] { return watcher.isIdle() && latecomer.isIdle(); }));
    EXPECT_THAT(originsIn(handler), ElementsAre("a.a2l"));
    fs::remove(link);
    fs::create_directory_symlink("in", link);
    write("c.a2l", "three");
    // The list includes b.a2l, which was added while the folder couldn't be read, so the watchers
    // have to catch up once the link is restored.
    EXPECT_TRUE(runUntil([&] { return originsIn(handler) == quor::StringList{"a.a2l", "b.a2l", "c.a2l"}; }));
}

TEST_F(EcuInstall, TheUsersHandlerIsMadeAnewAfterADamagedManifest) {
    quor::writeFileBytes(manifestFilePath(), "<installations");
    // The failed first call must not leave a handler behind that later calls would get. The second
    // call makes a new one, which also writes a fresh manifest.
    EXPECT_THROW(EcuInstallHandler::instance(), SetupFailure);
    EXPECT_FALSE(EcuInstallHandler::instance().isDefinitionInstalled(alpha));
    EXPECT_TRUE(quor::pathExists(manifestFilePath()));
}

TEST_F(EcuInstall, ADefinitionStaysInstalledWhileAnyWatchedFileHoldsIt) {
    EcuInstallHandler handler(manifestFilePath());
    write("a.qin", definition("ALPHA", "1.00"));
    write("copy.qin", definition("ALPHA", "1.00"));
    const DefinitionFolderWatcher watcher(handler, (folder.path / "in").string());
    ASSERT_TRUE(runUntil([&] { return handler.installations().size() == 1 && watcher.isIdle(); }));
    // Which of the two equal files got the entry depends on the order in which the folder was
    // listed, so the test finds out and removes that one.
    const String first = originsIn(handler).front(), other = first == "a.qin" ? "copy.qin" : "a.qin";
    fs::remove(path(first.toUtf8()).toUtf8());
    ASSERT_TRUE(runUntil([&] { return originsIn(handler) == quor::StringList{other}; }));
    fs::rename(path(other.toUtf8()).toUtf8(), path("renamed.qin").toUtf8());
    EXPECT_TRUE(runUntil([&] { return originsIn(handler) == quor::StringList{"renamed.qin"}; }));
}

TEST_F(EcuInstall, WhatAnotherProgramHasInstalledAnewIsNotRemovedAsMissing) {
    EcuInstallHandler handler(manifestFilePath()), other(manifestFilePath());
    fs::remove(
        handler.install({.originalPath = write("a.qin", definition("ALPHA", "1.00"))})->fullPath().toUtf8());
    // Replaces the entry behind the first handler's back. The handler has to judge by the current
    // manifest, or it would remove the identity because its own older copy is missing.
    other.install({.originalPath = write("b.qin", definition("ALPHA", "1.00"))});
    handler.removeMissingInstallations();
    EXPECT_TRUE(handler.isDefinitionInstalled(alpha));
}

TEST_F(EcuInstall, AManifestWhoseRevisionIsAllZerosTakesChanges) {
    // In contrast to the revision 12 above, this one is accepted, and the change that follows has
    // to be stored and found again.
    quor::writeFileBytes(manifestFilePath(), "<installations revision='" + std::string(32, '0') + "'/>");
    EcuInstallHandler handler(manifestFilePath());
    handler.install({.originalPath = write("a.qin", definition("ALPHA", "1.00"))});
    EXPECT_TRUE(handler.isDefinitionInstalled(alpha));
}
