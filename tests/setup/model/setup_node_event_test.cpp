/*
 * Checks which nodes hear of a change, in what order and with which flags. The fixture puts
 * recorders on a chain of four nodes, and all of them write into one list, so the expected lines
 * also show the order between nodes. A change outside an undo scope is told at once; inside one,
 * the events are gathered and told when the scope ends. The lines hold the flags as plain numbers,
 * so they change with the values in SetupNodeEvent.
 */
#include "setup/model/setup_node_event.h"

#include <functional>
#include <string>
#include <vector>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "setup/model/open_setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_undo_scope.h"

using quor::RCPtr;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// Records the events of one node, each with the name of the node.
class Recorder final : public SetupNodeListener {
  public:
    Recorder(std::vector<std::string>& lines, std::string name, const RCPtr<SetupNode>& node)
        : lines(lines), name(std::move(name)), node(node) {
        node->addListener(this);
        node->addListener(this); // must have no effect
    }
    // A single removal has to be enough, although the listener was added twice.
    ~Recorder() override { node->removeListener(this); }

    std::function<void()> reaction;

    void onNodeEvent(const SetupNodeEvent& event) override {
        lines.push_back(name + " " + std::to_string(event.getFlags()));
        // Runs after the line is recorded, so the event is listed even if the reaction throws or
        // removes the node.
        if (reaction) reaction();
    }

  private:
    std::vector<std::string>& lines;
    const std::string name;
    const RCPtr<SetupNode> node;
};

class SetupNodeEventTest : public testing::Test, protected OpenSetup {
  protected:
    const RCPtr<SetupItem> channel = info->appendItem(TID_OUTPUT);
    const RCPtr<SetupItem> child = channel->appendItem(TID_GROUP);
    // The order of these members matters. The items come first, so that their making isn't
    // recorded, and the list must exist before the recorders that refer to it. They are destroyed
    // in reverse, so the recorders leave their nodes while all else still exists.
    std::vector<std::string> lines;
    Recorder atInfo{lines, "info", info};
    Recorder atGroup{lines, "group", info->getGroup(TID_OUTPUT)};
    Recorder atChannel{lines, "channel", channel};
    Recorder atChild{lines, "child", child};
};

} // namespace

TEST_F(SetupNodeEventTest, EventsClimbFromTheirNodeToTheRoot) {
    child->setUtf8(VID_NAME, "a");
    EXPECT_THAT(lines, ElementsAre("child 34", "channel 34", "group 34", "info 34"));
    lines.clear();
    info->insertItem(TID_OUTPUT, 0);
    EXPECT_THAT(lines, ElementsAre("group 5", "info 5"));
    lines.clear();
    channel->moveTo(0);
    EXPECT_THAT(lines, ElementsAre("group 17", "info 17"));
    lines.clear();
    channel->remove();
    // The removed channel hears first, with flags of its own, and the child below it hears
    // nothing.
    EXPECT_THAT(lines, ElementsAre("channel 10", "group 9", "info 9"));
}

TEST_F(SetupNodeEventTest, AStepTellsOfEachNodeOnceAtItsEnd) {
    {
        const SetupUndoScope scope(*setup, "Edit");
        channel->setUtf8(VID_NAME, "a");
        info->appendItem(TID_OUTPUT);
        channel->insertValueT<uint16_t>(VID_IDNUM, 1);
        info->removeItemAt(TID_OUTPUT, 1);
        EXPECT_THAT(lines, IsEmpty());
    }
    // The two value changes of the channel become one event. For the group, the insertion (5) and
    // the removal (9) are joined bit by bit into 13.
    EXPECT_THAT(lines, ElementsAre("channel 34", "group 34", "info 34", "group 13", "info 13"));
}

TEST_F(SetupNodeEventTest, ARemovedItemHearsOfItsOwnRemovalAlone) {
    {
        const SetupUndoScope scope(*setup, "Remove");
        child->setUtf8(VID_NAME, "a");
        channel->setUtf8(VID_NAME, "a");
        channel->remove();
    }
    // The earlier changes to the child and the channel are dropped, as both are gone when the step
    // ends.
    EXPECT_THAT(lines, ElementsAre("channel 10", "group 9", "info 9"));
}

TEST_F(SetupNodeEventTest, UndoTellsWhatItChanged) {
    {
        const SetupUndoScope scope(*setup, "Edit");
        channel->setUtf8(VID_NAME, "a");
        channel->remove();
    }
    lines.clear();
    history.undo();
    const RCPtr<SetupItem> restored = info->itemAt(TID_OUTPUT, 0);
    // Undo makes a new node for the channel; the pointer from before the removal doesn't come back
    // to life.
    EXPECT_FALSE(restored == channel);
    EXPECT_EQ(restored->itemCount(TID_GROUP), 1u);
    // The change of the name is undone at the new node, which has no recorder, so only the group
    // and the info item report it.
    EXPECT_THAT(lines, ElementsAre("group 5", "info 5", "group 34", "info 34"));
}

TEST_F(SetupNodeEventTest, ListenersMayRemoveWhatTheyAreToldOf) {
    atChild.reaction = [&] {
        atChild.reaction = {};
        channel->remove();
    };
    child->setUtf8(VID_NAME, "a");
    // Once the channel is removed, the child's event stops climbing: no 34 follows for the channel
    // or above.
    EXPECT_THAT(lines, ElementsAre("child 34", "channel 10", "group 9", "info 9"));
}

TEST_F(SetupNodeEventTest, AFailingListenerDoesNotLeaveAStepOpen) {
    atChannel.reaction = [] { throw std::runtime_error("listener"); };
    {
        const SetupUndoScope scope(*setup, "Edit");
        // Here the scope ends in its destructor, which must keep the listener's exception to
        // itself.
        channel->setUtf8(VID_NAME, "a");
    }
    SetupUndoScope scope(*setup, "Edit");
    channel->setUtf8(VID_NAME, "b");
    // An explicit end passes the exception on, but the step has to be closed all the same.
    EXPECT_THROW(scope.end(), std::runtime_error);
    EXPECT_FALSE(history.isMacroOpen());
    EXPECT_FALSE(setup->isInserting());
    EXPECT_TRUE(setup->allowsSteps());
}

TEST_F(SetupNodeEventTest, FlagsMustFitTheNode) {
    // The channel is an item, so an event with the Group flag can't be made for it, nor one with
    // the Item flag for a group. Events of different nodes can't be combined either.
    EXPECT_THROW(SetupNodeEvent(*channel, SetupNodeEvent::Group | SetupNodeEvent::ValueChanged),
                 quor::InternalException);
    EXPECT_THROW(SetupNodeEvent(*info->getGroup(TID_OUTPUT), SetupNodeEvent::Item), quor::InternalException);
    SetupNodeEvent event(*channel, SetupNodeEvent::ValueChanged);
    EXPECT_THROW(event.combineWith(SetupNodeEvent(*child, SetupNodeEvent::ValueChanged)),
                 quor::InternalException);
}
