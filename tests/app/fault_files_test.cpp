/*
 * Feeds damaged sample files, and a setup damaged on the spot, to the readers of the program, and
 * checks that they end in a result or a proper error. The samples are picked by extension from a
 * table of functions, and each one runs in a forked child, so that a crash, a hang or a huge
 * allocation fails one file without ending the test program. An error of type quor::Exception
 * counts as a good answer, while another standard exception, a signal or a peak of memory over the
 * limit counts as a failure. The second test stays in this process and checks that a setup which
 * still opens can also be saved and opened again.
 */
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <functional>
#include <map>
#include <string>

#include <gtest/gtest.h>

#include "app/plug_ins.h"
#include "can/database/can_tx_import.h"
#include "can/database/import_dbc.h"
#include "can/database/import_dbc_model.h"
#include "ecu/model/qin.h"
#include "ecu/qin/qin_file.h"
#include "exchange/command_line/test_setup.h"
#include "exchange/export/export_setup.h"
#include "exchange/xml/display_setup_xml.h"
#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/serial/parsers/reporter.h"
#include "framework/serial/streams/file_stream.h"
#include "framework/serial/streams/memory_streams.h"
#include "framework/services/compression.h"
#include "framework/services/files.h"
#include "graphics/bitmaps/image_files.h"
#include "logdata/files/itlog_reader.h"
#include "maths/setup_script.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/setup.h"
#include "setup/model/setup_file.h"
#include "setup/panels/user_task.h"
#include "setup/store/ids.h"
#include "sim/packages/model_installer.h"
#include "support/damaged_input.h"
#include "support/temporary_folder.h"
#include "support/ui_thread.h"

using quor::String;

namespace {

// An error while opening the given file is an acceptable answer and leaves as quor::Exception.
// Once it has opened, its saved copy has to open too.
void useSetup(const String& path) {
    const std::shared_ptr<::Setup> setup = ::Setup::openShared(path);
    const TemporaryFolder folder;
    // The copy goes into a temporary folder, so the sample itself is never overwritten.
    const String copy =
        withFileExtension(*setup, quor::appendPath(quor::fromSystemPath(folder.path), quor::fileName(path)));
    setup->saveAs(copy);
    try {
        ::Setup::openShared(copy);
    } catch (const quor::Exception& error) {
        // The type changes on purpose: endsInTime accepts quor::Exception but turns a
        // runtime_error into exit code 1.
        throw std::runtime_error("What was saved doesn't open again: " + std::string(error.what()));
    }
    exportSetup(*setup);
}

// Goes through both directions of an import, received and transmitted signals, with one loaded
// model. The null pointer means that the task has no parent window.
void importDatabase(const String& path) {
    const std::shared_ptr<::Setup> setup = createTestSetup(DISPLAY_JW6);
    const UserTask task(nullptr, "Import", setup);
    ImportDbcModel model(setup.get());
    model.load(path);
    ImportDbc(model, 0, ImportDbcMode::Replace, task).run();
    validateTxSignals(model, *setup);
    CanTxImport{model, 1, task, CanTransmitFormat::Dbc}.run();
}

void installModel(const String& path) {
    quor::parsers::ListReporter reporter;
    // The shared pointer to the setup is a temporary, which lives until installPackage has
    // returned.
    installPackage(JwModelPackageLocal::loadPackage(path), *createTestSetup(DISPLAY_JW6),
                   JwModelPackageLocal::FirmwareStorage::Embedded, false, reporter);
}

// The output is collected in memory, so a small file that unpacks to a huge one shows in the peak
// that endsInTime measures.
void unpack(const String& path) {
    quor::FileStream packed(path, quor::FileMode::Read | quor::FileMode::ShareAll);
    quor::StdStringStream bytes;
    quor::lzmaDecompress(packed, bytes);
}

/// How files are used, by their extensions.
const std::map<std::string, std::function<void(const String& path)>> uses = {
    {".qvn", useSetup},
    {".qvnp", useSetup},
    {".xml", [](const String& path) { readDisplaySetupXml(path); }},
    {".dbc", importDatabase},
    {".jwxmodel", installModel},
    {".qin", [](const String& path) { quorcom::readQin(path); }},
    {".itlog", [](const String& path) { const qtr::ITLogReader log(path); }},
    {".ico", readImageFile},
    {".svg", readImageFile},
    {".xz", unpack},
    {".txt",
     [](const String& path) {
         // The result is dropped, because only the time, the memory and the kind of error matter
         // here.
         qtr::parseSetupScript(quor::readFileBytes(path), qtr::ChannelNames::Allowed);
     }},
};

// Reads one value from the status of this process. In a line like "VmRSS:   5120 kB", atol skips
// the blanks after the key and stops before the unit, which gives 5120. A missing line gives 0.
long kilobytes(const std::string& key) {
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);)
        if (line.starts_with(key)) return std::atol(line.c_str() + key.size());
    return 0;
}

/// Runs `use` in a separate process, which may take five seconds of processor time and 200 MB. A release
/// build is several times as fast as this one.
bool endsInTime(const std::function<void()>& use) {
    const pid_t child = fork();
    if (child == 0) {
        // The kernel ends the child by a signal when this time is used up, so an endless loop
        // can't block waitpid for good.
        const rlimit seconds{5, 5};
        setrlimit(RLIMIT_CPU, &seconds);
        std::ofstream("/proc/self/clear_refs") << 5; // resets the peak of memory use
        // The child inherits the memory of the test program, so only the growth from here on is
        // counted.
        const long before = kilobytes("VmRSS:");
        try {
            use();
        } catch (const quor::Exception&) {
            // The program would report this error.
        } catch (const std::exception& error) {
            std::fprintf(stderr, "%s\n", error.what());
            _exit(1);
        }
        // _exit skips the destructors and exit handlers that the child inherited from the test
        // program. The comparison becomes the exit code, 1 for too much memory and 0 otherwise.
        _exit(kilobytes("VmHWM:") - before > 200'000);
    }
    int status = -1;
    waitpid(child, &status, 0);
    // The status is 0 only after a normal exit with code 0. A signal leaves another value, and so
    // does a failed wait, because of the initial -1.
    return status == 0;
}

class FaultFiles : public UiThread {
  protected:
    FaultFiles() { plugIntoSetups(); }
};

} // namespace

/// The files are beside the project, in a folder that may be missing.
TEST_F(FaultFiles, AreAnsweredSoonAndWithLittleMemory) {
    // The folder is found from the program and not from the working directory. A program in
    // /work/project/build/tests looks in /work/shared/samples/faults.
    const auto program = std::filesystem::read_symlink("/proc/self/exe");
    const auto folder = program.parent_path() / "../../../shared/samples/faults";
    if (!std::filesystem::exists(folder)) GTEST_SKIP() << "there are none";
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
        const auto use = uses.find(entry.path().extension());
        // Files with other extensions are passed over. The comparison respects case, so ".DBC"
        // isn't found.
        if (use == uses.end()) continue;
        EXPECT_TRUE(endsInTime([&] { use->second(quor::fromSystemPath(entry.path())); })) << entry.path();
    }
}

TEST_F(FaultFiles, WhatOpensCanBeSavedAndOpensAgain) {
    const TemporaryFolder folder;
    const String path = quor::fromSystemPath(folder.path / "damaged.jw6.qvn");
    const String copy = quor::fromSystemPath(folder.path / "copy.jw6.qvn");
    createTestSetup(DISPLAY_JW6)->saveAs(path);
    // Errors from the first opening or from saving leave the lambda and are for survivesDamage to
    // judge. An error from opening the copy fails the test here.
    EXPECT_TRUE(survivesDamage(quor::readFileBytes(path), [&](const std::string& bytes) {
        quor::writeFileBytes(path, bytes);
        const std::shared_ptr<::Setup> setup = ::Setup::openShared(path);
        setup->saveAs(copy);
        EXPECT_NO_THROW(::Setup::openShared(copy));
    }));
}
