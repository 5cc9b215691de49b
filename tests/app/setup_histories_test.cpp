/*
 * Checks that setups stay the same on disk and that saving leaves the undo history whole, once for
 * each display type that can be selected. The first test obtains setups in four ways: newly
 * created, locked, imported from XML and converted. Each has to open unmodified, and all but the
 * locked one also go through repeated saves whose bytes are compared. The second test notes a hash
 * of the setup after each edit, then saves at every place in the history and walks to both ends,
 * where the hashes have to match again. The fixture gives each test its own temporary folder.
 */
#include "app/plug_ins.h"
#include "checks/conversion/setup_converter.h"
#include "exchange/command_line/test_setup.h"
#include "exchange/export/build_locked_setup.h"
#include "exchange/xml/display_setup_xml.h"
#include "features/leds/led_rule_items.h"
#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/new_channels.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_undo_scope.h"
#include "support/edit_checks.h"
#include "support/temporary_folder.h"
#include "support/ui_thread.h"

namespace {

using quor::String;

/// Runs for each type of display.
class AllDisplays : public UiThread, public testing::WithParamInterface<uint16_t> {
  protected:
    AllDisplays() { plugIntoSetups(); }

    // The extension follows from the display type under test, so the name is passed without one.
    String pathOf(const char* name) const {
        return quor::fromSystemPath(folder.path / name) + "." + setupExtension(GetParam());
    }
    /// Expects the same bytes from each save, also after the setup is opened again.
    void expectToStay(const std::shared_ptr<::Setup>& setup, const String& path) const {
        EXPECT_FALSE(setup->isModified());
        setup->saveAs(path);
        const std::string first = quor::readFileBytes(path);
        // A second save over the same file shows whether anything in it varies from one save to
        // the next.
        setup->saveAs(path);
        EXPECT_EQ(bytesThatDiffer(first, quor::readFileBytes(path)), 0u);
        const std::shared_ptr<::Setup> opened = ::Setup::openShared(path);
        EXPECT_FALSE(opened->isModified());
        // This save writes what was read from the file, so data that is lost or changed in reading
        // shows up as a difference, too.
        opened->save();
        EXPECT_EQ(bytesThatDiffer(first, quor::readFileBytes(path)), 0u);
    }
    // A count keeps the message of a failure short, where comparing the strings would print whole
    // files. Different sizes count as the larger one, so sizes of 10 and 12 give 12 even if the
    // first 10 bytes agree. The result is 0 only for equal contents.
    static size_t bytesThatDiffer(const std::string& one, const std::string& other) {
        if (one.size() != other.size()) return std::max(one.size(), other.size());
        size_t count = 0;
        for (size_t at = 0; at < one.size(); ++at) count += one[at] != other[at];
        return count;
    }

    const TemporaryFolder folder;
};

TEST_P(AllDisplays, OpenTheirSetupsUnmodifiedWhereverTheseComeFrom) {
    const std::shared_ptr<::Setup> created = ::Setup::createNew(GetParam());
    expectToStay(created, pathOf("new"));

    // This needs the file that expectToStay() has just saved as "new".
    const String locked = pathOf("locked");
    buildLockedSetup(pathOf("new")).save(locked);
    EXPECT_FALSE(::Setup::openShared(locked)->isModified());

    const String xml = quor::fromSystemPath(folder.path / "setup.xml");
    writeDisplaySetupXml(*createTestSetup(GetParam()), xml);
    const std::shared_ptr<::Setup> imported = readDisplaySetupXml(xml).setup;
    ASSERT_TRUE(imported);
    // expectToStay() begins by demanding an unmodified setup, so it is given the one opened from
    // this file rather than the one just built in memory. The converted setup below is treated
    // alike.
    imported->saveAs(pathOf("imported"));
    expectToStay(::Setup::openShared(pathOf("imported")), pathOf("imported"));

    SetupConverter converter(*::Setup::createNew(DISPLAY_JW24), GetParam(), true, {});
    converter.convert({});
    const std::shared_ptr<::Setup> converted = converter.openResult();
    converted->saveAs(pathOf("converted"));
    expectToStay(::Setup::openShared(pathOf("converted")), pathOf("converted"));
}

TEST_P(AllDisplays, SaveWithoutLosingWhatWasUndone) {
    const std::shared_ptr<::Setup> setup = createTestSetup(GetParam());
    setup->saveAs(pathOf("edited"));
    quor::CommandHistory& history = setup->keepHistory();
    // The index of a hash is its place in the history: 0 is the setup before any edit, and the
    // four edits below add 1 to 4.
    std::vector<uint64_t> states{treeHash(*setup)};
    // The inner block closes the undo step before the hash is taken, so a call adds one step and
    // one state.
    const auto edit = [&](const std::function<void()>& change) {
        {
            const SetupUndoScope step(*setup, "Edit");
            change();
        }
        states.push_back(treeHash(*setup));
    };
    edit([&] { addChannel(*setup, ChannelKind::Scalar, "First"); });
    // The next save has to remake data that only the file needs, such as the LED program.
    edit([&] {
        for (const auto& rule : ledRulesOf(*setup->getInfoItem())) rule->remove();
    });
    edit([&] { addChannel(*setup, ChannelKind::Scalar, "Second"); });
    edit([&] { setup->findChannelItem("First")->remove(); });

    // For place 2 of 4, this goes to 2, saves, redoes up to 4 and undoes down to 0, from where the
    // next round starts.
    for (size_t place = 0; place < states.size(); ++place) {
        SCOPED_TRACE(place);
        history.moveTo(unsigned(place));
        const unsigned reached = history.position();
        const uint64_t before = treeHash(*setup);
        setup->save();
        EXPECT_EQ(history.position(), reached);
        EXPECT_FALSE(setup->isModified());
        // Steps that can still be redone build on this very tree, so the save may not alter it. At
        // the last place nothing is left to redo, and the comparison with the last state below
        // covers that case.
        if (history.canRedo()) EXPECT_EQ(treeHash(*setup), before);
        while (history.canRedo()) history.redo();
        EXPECT_EQ(treeHash(*setup), states.back());
        while (history.canUndo()) history.undo();
        EXPECT_EQ(treeHash(*setup), states.front());
    }
}

// Both suites split at the same index, so no type is left out or run twice. With 7 types, the
// first suite gets 3 and the second 4.
const size_t half = selectableDisplayTypes().size() / 2;
// These are two suites, as a single process would take long on a busy machine.
INSTANTIATE_TEST_SUITE_P(Each, AllDisplays, testing::ValuesIn(selectableDisplayTypes().first(half)));
INSTANTIATE_TEST_SUITE_P(EachOther, AllDisplays, testing::ValuesIn(selectableDisplayTypes().subspan(half)));

} // namespace
