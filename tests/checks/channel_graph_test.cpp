/*
 * Checks the search for loops among channels that refer to each other, and the warnings about
 * limits that can't be reached, against networkx and numpy run in Python. Each test builds its
 * channels inside `edit`, where loops still exist, and looks at the outcome of the setup checks
 * after the edit has ended. Both packages must be installed for /usr/bin/python3.
 */
#include "checks/channel_graph.h"

#include <random>

#include "checks/checked_setup.h"
#include "setup/channels/channel_values.h"
#include "support/printed_by.h"
#include "support/ui_thread.h"

namespace {

class ChannelGraph : public UiThread, protected CheckedSetup {
  protected:
    // The name holds the position in `all`, also over several calls: after 25 channels, the next
    // is c25. onLoopsForNetworkx() reads the number back from it.
    void addChannels(int count) {
        for (int number = 0; number < count; ++number)
            all.push_back(channel(TID_SCALAR, ("c" + std::to_string(all.size())).c_str()));
    }
    std::string onLoops() const {
        const ChannelLoops loops(all);
        std::string numbers;
        for (size_t number = 0; number < all.size(); ++number)
            if (loops.contains(*all[number])) numbers += std::to_string(number) + " ";
        return numbers;
    }
    std::string onLoopsForNetworkx() const {
        std::string edges;
        for (size_t number = 0; number < all.size(); ++number)
            for (const uint16_t input : getReferenceNumbers(*all[number]))
                edges += "(" + std::to_string(number) + "," +
                         all[number]->getReference(input)->getUtf8String(VID_NAME).substr(1) + "),";
        // A component of one node is a loop only if the node refers to itself, so those are added
        // separately. The final full stop tells an empty result from a program that printed
        // nothing.
        return printedBy("/usr/bin/python3 -c 'import networkx as nx; g = nx.DiGraph([" + edges + R"(])
loops = [c for c in nx.strongly_connected_components(g) if len(c) > 1] + [nx.nodes_with_selfloops(g)]
for n in sorted(set().union(*loops)): print(n, end=" ")
print(end=".")')");
    }

    std::vector<Item> all;
};

TEST_F(ChannelGraph, HasTheLoopsThatNetworkxFindsAndNoneAfterTheCheck) {
    std::mt19937 random(49);
    edit([&] {
        // Each part is a separate graph. They range from sparse to dense.
        for (int part = 0; part < 20; ++part) {
            constexpr int size = 25;
            addChannels(size);
            const auto any = [&] { return all[part * size + random() % size]; };
            for (int edge = 0; edge < 15 + 3 * part; ++edge) any()->setReference(1 + random() % 4, any());
        }
        // This counts characters. At no more than four for each channel, it takes over 75 channels
        // on loops, so the comparison below can't pass with two empty results.
        EXPECT_GT(onLoops().size(), 300u);
        EXPECT_EQ(onLoops() + ".", onLoopsForNetworkx());
    });
    EXPECT_EQ(onLoopsForNetworkx(), ".");
}

TEST_F(ChannelGraph, CutsALongRingOnceAndFindsAnOwnerInIt) {
    constexpr int count = 5000;
    edit([&] {
        addChannels(count);
        for (int number = 0; number < count; ++number) {
            all[number]->setReference(2, all[(number + 1) % count]);
            all[number]->insertValueT<bool>(VID_HIDDEN, true);
        }
        EXPECT_EQ(findOwningChannel(all[7]), all[7]);
    });
    // The last channel refers to the first, which closes the ring. One message for 5000 channels
    // means one cut.
    EXPECT_EQ(newMessages(*setup).size(), 1u);
    EXPECT_EQ(findOwningChannel(all[0]), all[1]);
}

TEST_F(ChannelGraph, KnowsTheLimitsThatAFloatNeverEqualsAsNumpyDoes) {
    const std::string limits[] = {"0.1", "0.5", "16777216", "16777217", "-2.75", "1e-3", "98.6", "0"};
    std::string list, told;
    edit([&] {
        const CanSetupSignal signal = received("A");
        signal.place().setDbcDataType(CanDataType::Float);
        for (const std::string& limit : limits)
            logic(limit.c_str(), signal.channelItem(), Comparator::Equal,
                  *quor::Variant(quor::String(limit)).tryDouble());
    });
    // A 1 stands for a warning. As a 32-bit float, 16777217 becomes 16777216 and gets a 1, while
    // 0.5 is exact and gets a 0.
    for (const std::string& limit : limits) {
        list += limit + ",";
        const auto warning =
            testing::StartsWith("W: Logic Channel '" + limit + "' condition will never fire");
        told += testing::Matches(testing::Contains(warning))(messagesOf(*setup)) ? '1' : '0';
    }
    EXPECT_EQ(told, printedBy("/usr/bin/python3 -c 'import numpy\nfor x in (" + list +
                              "): print(int(float(numpy.float32(x)) != x), end=\"\")'"));
    EXPECT_TRUE(getCurrentValue(*item("A")->getChannel()).isEmpty());
}

} // namespace
