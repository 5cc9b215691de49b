/*
 * Edits the channels of a setup at random and checks after each step that nothing depends on how
 * the setup came to its state. A walk keeps a hash of the whole setup for every position of the
 * undo history. Moving through the history must bring back exactly the stored hashes, and a clone
 * must have the same hash and show the same channel lists as the edited setup. The edits go
 * through the calls that the channel model offers and may be refused, but a refused edit mustn't
 * leave a trace. A text trail of all steps goes with the failures, and the seed repeats the walk.
 */
#include <algorithm>
#include <cstdlib>
#include <functional>
#include <random>
#include <sstream>
#include <string>
#include <vector>

#include <gtest/gtest.h>

#include "app/plug_ins.h"
#include "framework/base/exception.h"
#include "framework/services/message_suppression.h"
#include "setup/channels/channel_filter.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_sensors.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/setup_check_runs.h"
#include "setup/model/setup_group.h"
#include "setup/model/unit_preferences.h"
#include "setup/store/item_xml.h"
#include "support/new_setup.h"
#include "support/reference_watch.h"

using quor::RCPtr;
using quor::units::UnitID;

namespace {

// Used both for the lists that a walk keeps open and for those that listing() reads, so that the
// lists compared are ones that had to follow the edits.
constexpr ChannelFilterWord listedWords[] = {ChannelFlag::Numeric, FilterWord::Inputs, ChannelFlag::Text};

/// Returns what the channel lists of a setup show.
std::vector<std::string> listing(const Setup& setup) {
    // Collects text from the master's channels, the unified rows, the filtered lists and the
    // suggested name for a new channel. The models of an edited setup were updated step by step
    // and those of a clone were built anew, so equal lines show that the updates missed nothing.
    auto& channels = setup.part<UnifiedChannelModel>();
    std::vector<std::string> lines;
    for (const SetupChannel* channel : channels.master().channels())
        lines.push_back(channel->name().toUtf8());
    for (const auto& channel : channels.rows()) {
        // A channel stores its own row number, which has to agree with its place after rows were
        // added, removed or moved.
        EXPECT_EQ(channels.rows().at(channel->row()), channel);
        lines.push_back(channel->label().toUtf8() + ' ' + std::to_string(channel->flags()) + ' ' +
                        std::to_string(channel->liveMembers().size()));
    }
    for (const ChannelFilterWord word : listedWords) {
        const auto list = channels.getChannelFilterModel(word);
        for (int row = 0; row < list->rowCount(); ++row) lines.push_back(list->getText({row, 0}).toUtf8());
    }
    lines.push_back(channels.defaultChannelName(ChannelKind::Scalar).toUtf8());
    return lines;
}

std::string difference(const Setup& left, const Setup& right) {
    const auto lines = [](const Setup& setup) {
        // Compares the stored items as XML line by line, with 8 lines of context around a
        // difference. This is slow for whole setups, but the assertion evaluates it only when the
        // hashes differ.
        std::istringstream xml(Velmora5::storeItemToXml(setup.getRoot()->storeItem()));
        std::vector<std::string> all;
        for (std::string line; std::getline(xml, line);) all.push_back(line);
        return all;
    };
    return testing::internal::edit_distance::CreateUnifiedDiff(lines(left), lines(right), 8);
}

/// Edits channels at random as users may do, and undoes and redoes the edits.
class Walk : protected NewSetup {
  public:
    // Holds the filtered lists for the whole walk, so they exist during the edits and must be kept
    // up to date instead of being built when listing() asks for them.
    Walk(uint16_t displayType, unsigned seed) : NewSetup(displayType, {plugIntoSetups}), random(seed) {
        for (const ChannelFilterWord word : listedWords)
            lists.push_back(channels.getChannelFilterModel(word));
    }

    void run(int steps) {
        const quor::MessageSuppression suppression;
        // Starts with five channels so that the first edits have something to work on. Each must
        // make one history step, as its hash is stored for the next position: after the loop,
        // hashes holds positions 0 to 5.
        for (int count = 0; count < 5; ++count) {
            addChannel();
            hashes.push_back(treeHash(*setup));
        }
        // Stops at the first failure, because later steps would only repeat it and lengthen the
        // trail. About one step in four moves through the history, the others edit.
        for (int step = 0; step < steps && !testing::Test::HasFailure(); ++step) {
            if (pick(4) == 0)
                travel();
            else
                edit();
            SCOPED_TRACE(trail);
            const std::shared_ptr<Setup> opened = setup->clone();
            ASSERT_EQ(treeHash(*opened), treeHash(*setup)) << difference(*setup, *opened);
            ASSERT_FALSE(opened->isModified());
            for (const auto& channel : channels.rows()) ASSERT_FALSE(channel->setupChannel()->isCompanion());
            ASSERT_EQ(listing(*setup), listing(*opened));
        }
        EXPECT_TRUE(reopensUnmodified(*setup)) << trail;
        // Going back to position 0 must undo the entire walk, including the five channels, and
        // leave the setup unmodified.
        history.moveTo(0);
        EXPECT_EQ(treeHash(*setup), hashes.front()) << trail;
        EXPECT_FALSE(setup->isModified());
    }

  private:
    // The count mustn't be 0, as the remainder would be undefined. Callers check ranges that may
    // be empty before they pick from them.
    size_t pick(size_t count) { return random() % count; }
    template <class Range>
    decltype(auto) pickFrom(const Range& range) {
        // Returns a reference into the range. An element picked from a temporary has to be copied
        // within the same statement.
        return *(std::begin(range) + pick(std::size(range)));
    }

    UnitID pickUnits() {
        constexpr const char* units[] = {
            "", "pressure:bar", "pressure:psi", "temperature:C", "temperature:F", "speed:mph", "speed:kph"};
        return UnitID::fromText(pickFrom(units));
    }

    /// Returns a channel that the user has made.
    UnifiedChannel& own() {
        // Takes channels that are outputs and not predefined. If there are none, the exception
        // ends the current edit, and edit() records it as a refusal.
        std::vector<UnifiedChannel*> found;
        for (const auto& channel : channels.rows())
            if (channel->flags() & ChannelFlag::Output && !(channel->flags() & ChannelFlag::Predefined))
                found.push_back(channel.get());
        if (found.empty()) throw quor::Exception("No channel yet");
        return noted(*pickFrom(found));
    }
    // Two times in three this is a channel of the user, otherwise one of all rows, so predefined
    // channels get edited and connected as well.
    UnifiedChannel& any() { return pick(3) ? own() : noted(*pickFrom(channels.rows())); }
    UnifiedChannel& noted(UnifiedChannel& channel) {
        // Cuts the name to 20 characters, since rename() may give names of 250.
        trail += " '" + channel.name().Left(20).ToStdString(wxConvUTF8) + "'";
        return channel;
    }

    void addChannel() {
        // Scalar stands twice in the list and is therefore chosen twice as often as any other
        // kind.
        constexpr ChannelKind kinds[] = {
            ChannelKind::Scalar, ChannelKind::Scalar, ChannelKind::FunctionTable, ChannelKind::Text,
            ChannelKind::Logic,  ChannelKind::Filter, ChannelKind::Stopwatch};
        channels.createChannel(pickFrom(kinds));
    }
    void addCanChannel() {
        // The scope joins both new channels and their connection into one history step. Without
        // it, edit() would find more than one step for a single edit.
        const SetupUndoScope scope(*setup, "Receive");
        UnifiedChannel* const source = channels.createChannel(ChannelKind::CanSource1);
        channels.createChannel(ChannelKind::Scalar)->setSource(RID_INPUT, source);
    }
    void rename() {
        // The few names make clashes between channels likely. The others try a separator within a
        // name and a very long name.
        const quor::String names[] = {"Oil",       "Fuel",       "Channel 1",  "Channel 2",
                                      "Channel 3", "Oil:Sensor", "Fuel:Value", std::string(250, 'n')};
        channels.renameChannel(own(), pickFrom(names));
    }
    void changeKind() {
        constexpr uint16_t sensors[] = {TID_SCALAR,  TID_FUNCTION,    TID_BIT_STRING, TID_BIT_STRING,
                                        TID_AVERAGE, TID_TIMEOUT_SSR, TID_ON_CHANGE,  TID_SENSOR_LIBRARY};
        own().changeSensorType(pickFrom(sensors));
    }
    void connect() {
        UnifiedChannel& reader = own();
        // Mostly connects the first input, one time in five the next one, and one time in ten it
        // disconnects. The source may be the reader itself or a channel that depends on it, so
        // loops are tried too.
        reader.setSource(pick(5) ? RID_INPUT : RID_INPUT + 1, pick(10) ? &any() : nullptr);
    }
    void filter() {
        const SetupUndoScope scope(*setup, "Filter");
        InputModifierChain chain(own().item(), RID_INPUT);
        const std::vector<const ChannelFilter::Type*> types = ChannelFilter::typesOf(setup->getDisplayType());
        if (pick(4) == 0) return chain.copyFiltersFrom({own().item(), RID_INPUT});
        // A new filter is added to an empty chain because a stage must exist to pick from. That
        // stage is then removed one time in three, or whenever the display has no filter types,
        // and otherwise gets a random type.
        if (chain.filters().empty()) chain.addFilter();
        const RCPtr<SetupItem> stage = pickFrom(chain.filters());
        if (types.empty() || pick(3) == 0)
            chain.remove(stage);
        else
            ChannelFilter::apply(chain, *pickFrom(types), ChannelFilter::Params(stage));
    }
    void shareSensor() {
        const RCPtr<SetupItem> item = own().item();
        const UnifiedChannel& other = own();
        // Shares a sensor only if the other channel has one that isn't from the library. Otherwise
        // the edit does nothing, which edit() accepts as a step without a change.
        if (other.sensorItem() && !isSensorFromLibrary(*other.item()))
            setSharedSensor(*item, *other.sensorItem());
    }

    void edit() {
        UnitPreferences& preferences = setup->part<UnitPreferences>();
        // Each entry is equally likely, so "connect" is listed twice to build up chains of
        // channels faster.
        const std::pair<const char*, std::function<void()>> edits[] = {
            {"add", [&] { addChannel(); }},
            {"add CAN", [&] { addCanChannel(); }},
            {"remove", [&] { own().remove(); }},
            {"rename", [&] { rename(); }},
            {"connect", [&] { connect(); }},
            {"connect", [&] { connect(); }},
            {"kind", [&] { changeKind(); }},
            {"share", [&] { shareSensor(); }},
            {"filter", [&] { filter(); }},
            {"move",
             [&] {
                 const SetupUndoScope scope(*setup, "Move");
                 own().item()->moveTo(0);
             }},
            {"input units", [&] { own().setInputUnits(pickUnits()); }},
            {"sensor units", [&] { own().setSensorUnits(pickUnits()); }},
            {"override", [&] { any().overrideDisplayUnits(pickUnits()); }},
            {"mode", [&] { any().setUnitsMode(static_cast<ChannelUnitsMode>(1 + pick(3))); }},
            {"preference", [&] { preferences.setUnits(pickUnits()); }},
            {"preset", [&] { preferences.applyPreset(static_cast<UnitPreferences::Preset>(pick(2))); }},
            {"auto apply", [&] { preferences.setAutoApply(pick(4) != 0); }},
        };
        const auto& [name, run] = pickFrom(edits);
        const unsigned before = history.position();
        trail += std::string("\n") + name;
        // An InternalException fails the test. Any other quor::Exception counts as a refusal, such
        // as one a user may get, and is just noted in the trail.
        try {
            run();
        } catch (const quor::InternalException& failure) {
            ADD_FAILURE() << failure.what() << trail;
        } catch (const quor::Exception& refusal) {
            trail += std::string(": ") + refusal.what();
        }
        EXPECT_TRUE(references.look(*setup)) << trail;
        // Gives each received value exactly one channel, as opening a setup does and edits don't.
        runSetupCheck(setup->getSetupCheck(), SetupCheckKind::Legacy);
        // Comes after the setup check, so the references remembered here, like the hash stored
        // below, include what the check changed.
        references.remember(*setup);
        // Tested after the check as well: its changes have to belong to the step of the edit, or
        // undoing would stop between the two.
        EXPECT_LE(history.position(), before + 1) << trail;
        if (history.position() == before) {
            EXPECT_EQ(treeHash(*setup), hashes[before]) << trail;
        } else {
            // An edit after undoing discards the steps that could be redone. With seven hashes and
            // an edit at position 3, the new position is 4: hashes 0 to 3 stay, and the new one
            // becomes number 4.
            hashes.resize(history.position());
            hashes.push_back(treeHash(*setup));
        }
    }

    void travel() {
        const int last = static_cast<int>(hashes.size()) - 1;
        // Goes from two steps back to four steps forward, within the known positions. At position
        // 1 a pick of 0 gives -1, which becomes 0. The cast to int comes before the subtraction
        // because unsigned numbers would wrap.
        const int target = std::clamp(static_cast<int>(history.position() + pick(7)) - 2, 0, last);
        trail += "\nto step " + std::to_string(target);
        // Stops two steps before the target first, so that the target is reached by redoing even
        // when it lies in the past. For target 6 the stops are 4 and 6.
        for (const int stop : {std::max(target - 2, 0), target}) {
            history.moveTo(stop);
            EXPECT_EQ(treeHash(*setup), hashes[stop]) << trail;
        }
        // Moving must neither drop nor add steps. The history's rows include the state before the
        // first step, hence one more than the last position.
        EXPECT_EQ(history.rowCount(), last + 1) << trail;
        references.remember(*setup);
    }

    std::mt19937 random;
    std::vector<quor::RefCountedGuardedPtr<ChannelFilterModel>> lists;
    // The first entry belongs to the setup before any edit. It can be computed here because the
    // base class has already made the setup.
    std::vector<uint64_t> hashes{treeHash(*setup)}; // by the history's positions
    ReferenceWatch references;
    std::string trail;
};

} // namespace

// VARNETH_WALKS sets the number of walks for each type of display.
TEST(ChannelWalks, UndoAndOpeningFindTheSetupAsItWas) {
    // Without the variable, each type gets one walk of 50 steps. With it, walks have 150 steps,
    // and text that isn't a number counts as 0 walks.
    const char* const asked = std::getenv("VARNETH_WALKS");
    std::vector<uint16_t> types(selectableDisplayTypes().begin(), selectableDisplayTypes().end());
    types.push_back(DISPLAY_KLX_JW7);
    for (int walk = 0; walk < (asked ? std::atoi(asked) : 1); ++walk) {
        for (const uint16_t type : types) {
            // Depends on the walk and the type alone, so a reported seed can be repeated: walk 2
            // of a type numbered 35 has seed 235.
            const unsigned seed = 100 * walk + type;
            SCOPED_TRACE("seed " + std::to_string(seed));
            Walk(type, seed).run(asked ? 150 : 50);
            if (HasFailure()) return;
        }
    }
}
