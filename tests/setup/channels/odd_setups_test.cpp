/*
 * Opens setups that are malformed or have gaps and expects them to be either refused with an
 * exception or repaired for good. Each test builds a store in memory, from XML or by damaging a
 * copy of a sample, and passes it to open(), which writes it to a file and loads it as a setup.
 * The checks shared by both tests are in open(), so calling it is a test in itself.
 */
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "setup/model/setup_file.h"
#include "setup/model/unit_preferences.h"
#include "setup/store/item_xml.h"
#include "setup/store/store_items.h"
#include "setup/store/store_tree_cursor.h"
#include "support/new_setup.h"
#include "support/temporary_folder.h"

using Velmora5::ItemHandle;

namespace {

class OddSetups : public testing::Test {
  protected:
    // The channels have to be plugged in before a setup is opened.
    OddSetups() {
        plugInPredefinedChannels();
        plugInChannels();
    }

    /// Opens the setup. Null if it is refused. Also expects that a repaired setup needs no further repairs.
    std::shared_ptr<::Setup> open(const Velmora5::Session& store) const {
        const std::vector<char> bytes = store.toBytes();
        // The stream is a temporary that closes at the end of this statement, so the whole file is
        // written before it is opened below.
        std::ofstream(path, std::ios::binary).write(bytes.data(), std::ssize(bytes));
        std::shared_ptr<::Setup> setup;
        try {
            setup = ::Setup::openShared(path.string());
        } catch (const quor::Exception&) {
            return nullptr;
        }
        // Only quor::Exception counts as a refusal; another exception fails the test. The clone
        // stays unmodified only if the repairs left nothing to mend.
        EXPECT_FALSE(setup->clone()->isModified());
        return setup;
    }

    const TemporaryFolder folder;
    const std::filesystem::path path = folder.path / "odd.qvn";
};

/// Makes a small setup with every kind of companion and conversion.
Velmora5::Session sampleStore(uint16_t displayType) {
    NewSetup made(displayType);
    made.setup->part<UnitPreferences>().applyPreset(UnitPreferences::Preset::US);
    // Builds a chain in which each channel reads the one before: Oil:Value, Oil, Limit, Gear.
    // Limit takes in kPa what Oil gives in bar, which calls for a conversion.
    UnifiedChannel& oil = made.add(ChannelKind::Scalar, "Oil");
    oil.setSource(RID_INPUT, &made.add(ChannelKind::CanSource1, "Oil:Value"));
    oil.setSensorUnits({"bar", "pressure"});
    UnifiedChannel& limit = made.add(ChannelKind::Scalar, "Limit");
    limit.setSource(RID_INPUT, &oil);
    limit.setInputUnits({"kPa", "pressure"});
    made.add(ChannelKind::Text, "Gear").setSource(RID_INPUT, &limit);
    made.add(ChannelKind::Scalar, "Flash").changeSensorType(TID_ON_CHANGE);
    Velmora5::Session store;
    // The contents are copied to a store of their own, because the setup ends with this function.
    VM5_copyContents(made.setup->getRoot()->storeItem(), store.root());
    return store;
}

} // namespace

TEST_F(OddSetups, AreMendedWithoutGrowing) {
    // The contents become the children of a root item with the display type. In the last case A
    // reads B and B reads A, so following the sources would never end.
    const struct {
        const char* what;
        int displayType;
        const char* contents;
    } cases[] = {
        {"a connection without its node", 22, "<CONNECTION/>"},
        {"a text without a name", 17, R"(<OUTPUT NAME="A"/><COMSTR NAME="S"/>
            <OUTPUT><REFERENCE RID="65" REF="125" NAME="S"/><REFERENCE RID="1" REF="107" NAME="A"/></OUTPUT>)"},
        {"a text that reads a reference", 28, R"(<BIT_STRING NAME="K"/><OUTPUT NAME="T">
            <REFERENCE RID="65" REF="120" NAME="K"/><REFERENCE RID="1" REF="112" NAME="K"/></OUTPUT>)"},
        {"a text named like a gradient", 16, R"(<OUTPUT NAME="A"/><BITMAP_SEL NAME="S"/>
            <OUTPUT NAME="S"><REFERENCE RID="65" REF="242" NAME="Colour Map Operation"/></OUTPUT>
            <OUTPUT NAME="S"><REFERENCE RID="65" REF="185" NAME="S"/><REFERENCE RID="1" REF="107" NAME="A"/></OUTPUT>)"},
        {"channels that read one another", 3, R"(<SCALAR NAME="S"/>
            <OUTPUT NAME="A" IS_UNITS_OVERRIDE="1" UNITS_OVERRIDE="pressure:psi">
              <REFERENCE RID="65" REF="101" NAME="S"/><REFERENCE RID="1" REF="107" NAME="B"/></OUTPUT>
            <OUTPUT NAME="B"><REFERENCE RID="65" REF="101" NAME="S"/><REFERENCE RID="1" REF="107" NAME="A"/></OUTPUT>)"},
    };
    for (const auto& [what, displayType, contents] : cases) {
        SCOPED_TRACE(what);
        const Velmora5::Session store;
        Velmora5::readItemXml(
            store.root(), "<_23 DISPLAY_TYPE=\"" + std::to_string(displayType) + "\">" + contents + "</_23>");
        const std::shared_ptr<::Setup> setup = open(store);
        ASSERT_TRUE(setup);
        // A new setup of the same type gives the number of outputs to start from. The cases write
        // three at most, so the allowance covers them but not a repair that keeps adding
        // companions.
        EXPECT_LE(setup->getInfoItem()->itemCount(TID_OUTPUT),
                  ::Setup::createNew(displayType)->getInfoItem()->itemCount(TID_OUTPUT) + 3);
    }
}

// Removes one item or value at a time: all with VARNETH_ALL_GAPS, otherwise those of the user's channels in
// one setup, and every 40th other one.
TEST_F(OddSetups, AnyItemOrValueMayBeMissing) {
    // The variable only has to exist; even the value 0 turns this on.
    const bool triesAll = std::getenv("VARNETH_ALL_GAPS");
    for (const uint16_t displayType : {DISPLAY_HVX2, DISPLAY_KLX_JW7, DISPLAY_JW6}) {
        const Velmora5::Session sample = sampleStore(displayType);
        int count = 0;
        for (Velmora5::StoreTreeCursor cursor(sample.root()); cursor.next();) {
            // Climbs to the output that contains the item, or to the root if there is none.
            ItemHandle top = cursor.item();
            while (VM5_getParent(top) && VM5_getTid(top, nullptr) != TID_OUTPUT) top = VM5_getParent(top);
            // The root has no parent, so items outside of outputs are not taken for the user's
            // own.
            const bool isOwn =
                displayType == DISPLAY_HVX2 && VM5_getParent(top) && !VM5_valueHandle(top, VID_PREDEFINED);
            std::vector<uint16_t> vids = Velmora5::getValueList(cursor.item());
            vids.push_back(0); // the item itself
            for (const uint16_t vid : vids) {
                // The count goes up before anything is skipped, so it covers all gaps, and the
                // 40th, 80th and so on are tried whoever owns them.
                if (++count % 40 != 0 && !isOwn && !triesAll) continue;
                SCOPED_TRACE(testing::Message() << "type " << displayType << ", VID " << vid << " of "
                                                << Velmora5::storeItemToXml(cursor.item()).substr(0, 300));
                const Velmora5::Session damaged;
                VM5_copyContents(sample.root(), damaged.root());
                // The handle belongs to the sample, so its path is used to find the same item in
                // the copy.
                const ItemHandle item = ItemPath(cursor.item()).find(damaged.root());
                vid ? VM5_deleteValue(item, vid) : VM5_deleteItem(item);
                // The result is ignored since a refusal is fine too. What matters is that nothing
                // else is thrown and that open() finds the repairs complete.
                open(damaged);
            }
        }
        RecordProperty("gaps" + std::to_string(displayType), count);
    }
}
