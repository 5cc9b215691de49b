/*
 * Makes the same random edits in two setups opened from one file and compares them after each
 * edit. One setup is left to check itself as it does after edits, the other is told to check
 * everything. Both must then report the same messages and contain the same data, so a check that
 * skips too much shows up as a difference. Edits range from a single value to thirty changes in
 * one step, and include undoing and redoing. Because random choices depend on the number of items
 * present, the two setups must stay equal for their edits to stay equal, and the first difference
 * ends the test.
 */
#include <algorithm>
#include <random>

#include "app/plug_ins.h"
#include "exchange/command_line/test_setup.h"
#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/models/command_history.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_undo_scope.h"
#include "support/edit_checks.h"
#include "support/temporary_folder.h"
#include "support/ui_thread.h"

namespace {

using Item = quor::RCPtr<SetupItem>;

/// Edits an open setup at random. The same seed makes the same edits in an equal setup.
class EditedSetup {
  public:
    EditedSetup(const quor::String& path, uint32_t seed) : setup(::Setup::openShared(path)), random(seed) {}

    /// Makes one edit, and returns its description.
    std::string edit() {
        done.clear();
        // Of twelve kinds, 0 undoes and 1 redoes one to three steps, 2 makes thirty changes at
        // once, and the rest make one to three.
        const int kind = upTo(12);
        if (kind < 2) {
            for (int count = 1 + upTo(3); count > 0; --count) kind ? history.redo() : history.undo();
            return kind ? "redo" : "undo";
        }
        // Drawn once per edit, so all changes of an edit pick their items in the same way. One
        // edit in four may reach any part of the setup.
        isPartOfAll = upTo(4) == 0;
        const SetupUndoScope scope(*setup, "Edit");
        for (int count = kind == 2 ? 30 : 1 + upTo(3); count > 0; --count) {
            // A refused change is noted and the next one follows, so an edit may be partly carried
            // out. Both setups must refuse the same changes.
            try {
                change(anyItem());
            } catch (const std::exception& refusal) {
                done += std::string(" refused: ") + refusal.what();
            }
        }
        return done;
    }

    std::string messages() const {
        std::vector<std::string> texts;
        for (const auto& item : setup->getSetupCheck().rows())
            texts.push_back(std::to_string(int(item->severity)) + (item->fixed ? "+ " : "  ") +
                            item->message.toUtf8());
        // Sorted because a partial check may list its messages in another order than a complete
        // one. Repeated messages stay and still count. The "+" marks what the check has mended, so
        // a difference in that is found too.
        std::ranges::sort(texts);
        std::string all;
        for (const std::string& text : texts) all += text + '\n';
        return all;
    }

    const std::shared_ptr<::Setup> setup;
    // Initialized from setup, which therefore has to be declared first.
    quor::CommandHistory& history = setup->keepHistory();

  private:
    // Returns a number from 0 to count - 1, or 0 for a count of 0, which avoids a division by zero
    // and draws no random number.
    int upTo(size_t count) { return count ? int(random() % uint32_t(count)) : 0; }

    // Chooses among the groups that have items, then within the group, so an item of a small group
    // is more likely than one of a large group. Returns null if there are no children.
    Item anyChild(const Item& item) {
        std::vector<quor::RCPtr<SetupGroup>> groups;
        for (uint32_t at = 0; at < item->groupCount(); ++at)
            if (item->groupAt(at)->count() > 0) groups.push_back(item->groupAt(at));
        if (groups.empty()) return nullptr;
        const quor::RCPtr<SetupGroup> group = groups[size_t(upTo(groups.size()))];
        return group->itemAt(uint32_t(upTo(group->count())));
    }
    /// Returns a random item. Mostly this is a channel, a sensor, a gauge, or a part of one, as changes of
    /// other items cause a complete check.
    Item anyItem() {
        const Item info = setup->getInfoItem();
        Item item = info;
        if (isPartOfAll) {
            // Outside of edits to any part, a third of the picks start at a gauge of a random
            // page, four ninths at a channel or its sensor, and two ninths at a source of an
            // external port. If nothing is found, the info item is used.
            if (upTo(3) == 0) item = anyChild(setup->getRoot());
        } else if (const quor::RCPtr<SetupGroup> pages = info->findGroup(TID_SCREEN_PAGES); upTo(3) == 0) {
            const Item page = pages->itemAt(uint32_t(upTo(pages->count())));
            item = anyOf(page->findGroup(TID_GAUGE));
        } else if (upTo(3)) {
            item = anyOf(info->findGroup(TID_OUTPUT));
            if (item && upTo(3) == 0)
                if (const Item sensor = item->getReference(RID_SENSOR)) item = sensor;
        } else if (const Item port = anyOf(setup->getRoot()->findGroup(EQUIP_EXTERNAL))) {
            item = anyOf(port->findGroup(TID_SOURCE));
        }
        // Goes down by up to three levels and stays where it is when an item has no children.
        for (int depth = upTo(4); item && depth > 0; --depth)
            if (const Item child = anyChild(item)) item = child;
        return item ? item : info;
    }
    Item anyOf(const quor::RCPtr<SetupGroup>& group) {
        return group ? group->itemAt(uint32_t(upTo(group->count()))) : nullptr;
    }

    void change(const Item& item) {
        const quor::RCPtr<SetupGroup> group = item->getGroup();
        // Leaves items at the top of the tree alone: the item that owns the group must itself have
        // a parent.
        if (!group || !group->getParent() || !group->getParent()->getParent()) return;
        // May be the item itself, for instance when it is alone in its group. Copying from it then
        // changes nothing.
        const Item other = group->itemAt(uint32_t(upTo(group->count())));
        const int kind = upTo(24);
        // Noted before the change is made, so the description also names a change that was
        // refused.
        done += " [" + std::to_string(kind) + " at " + std::to_string(item->getTid()) + " of " +
                std::to_string(group->getParent()->getTid()) + " " + item->getUtf8String(VID_NAME) + "]";
        switch (kind) {
            case 0:
            case 1:
                return item->remove();
            case 2:
                return void(item->duplicate(item->getString(VID_NAME) + quor::String("'")));
            case 3:
                return void(group->appendCopyOf(*item));
            case 4:
                return void(item->moveTo(uint32_t(upTo(group->count()))));
            case 5:
                return item->setName(item->getString(VID_NAME) + quor::String("\""));
            case 6:
                // Writes the name as a plain value instead of calling setName(), which can leave
                // two siblings with the same name.
                if (item->hasValue(VID_NAME)) item->setUtf8(VID_NAME, other->getUtf8String(VID_NAME));
                return;
            case 7: {
                const auto vids = item->getValueList();
                if (!vids.empty()) item->deleteValue(vids[size_t(upTo(vids.size()))]);
                return;
            }
            case 8:
                return item->copyValuesFrom(*other);
            case 9:
            case 10:
            case 11:
            case 12:
            case 13: {
                // Chains channels, and lets gauges show them.
                const Item input = anyOf(setup->getInfoItem()->findGroup(upTo(8) ? TID_OUTPUT : TID_ALARM));
                const bool isGauge = item->getTid() == TID_GAUGE;
                if (!input || (!isGauge && item->getTid() != TID_OUTPUT)) return;
                if (input->getTid() == TID_ALARM) return item->setReference(RID_SENSOR, input);
                return item->setReference(isGauge ? RID_CHANNEL : RID_INPUT, input);
            }
            default: {
                // Copies a value of a sibling, as both may have the same values.
                const auto vids = other->getValueList();
                if (vids.empty()) return;
                const uint16_t vid = vids[size_t(upTo(vids.size()))];
                // A copied UUID would give two items the same identity. Names are left to the
                // cases above, except for references.
                if (vid == VID_UUID_STR || (vid == VID_NAME && item->getTid() != TID_REFERENCE)) return;
                done += "vid " + std::to_string(vid);
                const Velmora5::StoredBytes bytes = other->getBytes(vid);
                if (!bytes.empty()) item->setValue(vid, {bytes.data(), bytes.size()});
            }
        }
    }

    std::mt19937 random;
    std::string done;
    bool isPartOfAll = false;
};

class ChecksAfterAnyEdit : public UiThread, public testing::WithParamInterface<uint16_t> {};

// An equal setup is checked completely after each edit. --gtest_random_seed tries other edits.
TEST_P(ChecksAfterAnyEdit, FindAndMendAsMuchAsChecksOfTheWholeSetup) {
    // Comes before the first setup is made, so the test setup and both opened ones are created
    // with the plug-ins in place.
    plugIntoSetups();
    const TemporaryFolder folder;
    const quor::String path = quor::fromSystemPath(folder.path / "test.") + setupExtension(GetParam());
    createTestSetup(GetParam())->saveAs(path);
    // The default flag of 0 gives seed 63, and --gtest_random_seed=5 gives 68. Both setups get the
    // same seed.
    const uint32_t seed = 63 + uint32_t(GTEST_FLAG_GET(random_seed));
    EditedSetup edited(path, seed), whole(path, seed);
    for (int step = 0; step < 60; ++step) {
        // Asked for again before each edit, and of the second setup alone. The first one keeps its
        // usual way of checking, which is what the test compares.
        whole.setup->getSetupCheck().setLive(true);
        const std::string done = edited.edit();
        whole.edit();
        ASSERT_EQ(edited.messages(), whole.messages()) << "step " << step << " of seed " << seed << done;
        ASSERT_EQ(treeHash(*edited.setup), treeHash(*whole.setup))
            << "step " << step << " of seed " << seed << done;
    }
}

INSTANTIATE_TEST_SUITE_P(Displays, ChecksAfterAnyEdit,
                         testing::Values(DISPLAY_JW24, DISPLAY_JW6, DISPLAY_KLX_JW7, DISPLAY_WZN8D));

} // namespace
