/*
 * Checks messages that travel between two connected sockets in one process. A writer puts an id
 * and values into a frame, a connection sends it, and the connection at the other end hands each
 * whole record to its handler. Everything happens in one thread while the shared context runs, so
 * nothing arrives until a case runs it.
 */
#include "framework/services/framed_messages.h"

#include <boost/asio/io_context.hpp>
#include <boost/asio/local/connect_pair.hpp>
#include <boost/asio/write.hpp>

#include <gtest/gtest.h>

using namespace Message;

namespace {

struct Receiver : Handler {
    void handleMessage(Record& record) override {
        ids.push_back(record.id());
        // Values carry no types, so they must be read in the order in which they were written:
        // first the text, then the number.
        if (record.id() == 1) {
            text = record.readString();
            number = record.read<double>();
        }
        if (record.id() == 2) bytes = record.read(70'000);
        if (record.id() == 4) throw std::runtime_error("Unknown message ID");
    }

    std::vector<int> ids;
    std::string text, bytes;
    double number = 0;
};

class FramedMessages : public testing::Test {
  protected:
    FramedMessages() : near(context), far(context) { boost::asio::local::connect_pair(near, far); }

    // Must stay declared before the sockets, which use it and are therefore destroyed first.
    boost::asio::io_context context;
    Connection::Socket near, far;
    Receiver receiver, other;
};

} // namespace

TEST_F(FramedMessages, ArriveWholeAndInOrder) {
    Connection from(std::move(near), other), to(std::move(far), receiver);
    // Two of the three messages ask to be told when they are written; the loop runs until both
    // have been and all three have arrived.
    int written = 0;
    from.send(std::move(RecordWriter(1).writeString("lap ").write(1.5)), [&] { ++written; });
    from.send(std::move(RecordWriter(2).writeBytes(std::string(70'000, 'x'))));
    from.send(RecordWriter(3), [&] { ++written; });
    while (receiver.ids.size() < 3 || written < 2) context.run_one();
    EXPECT_EQ(receiver.ids, (std::vector{1, 2, 3}));
    EXPECT_EQ(receiver.text, "lap ");
    EXPECT_EQ(receiver.number, 1.5);
    EXPECT_EQ(receiver.bytes, std::string(70'000, 'x'));
}

TEST_F(FramedMessages, HaveAFixedForm) {
    RecordWriter writer(0x0102);
    writer.write(std::uint16_t(3)).writeString("a");
    // The id comes first in two bytes, low byte first, then the length in four, which counts the
    // content alone: two bytes for 3, then "a" and its closing zero make 4. With the six bytes in
    // front that is 10.
    EXPECT_EQ(std::move(writer).finish(), std::string("\x02\x01\x04\0\0\0\x03\0a\0", 10));
    Record record(1, "ab");
    // Four bytes are wanted and two are there. The failed reads use up nothing, so both bytes can
    // still be read at the end.
    EXPECT_THROW(record.read<std::uint32_t>(), RecordExceptionRead);
    EXPECT_THROW(record.readString(), RecordExceptionRead);
    EXPECT_EQ(record.read(2), "ab");
}

TEST_F(FramedMessages, StopWhenTheOtherSideFails) {
    Connection to(std::move(far), receiver);
    // Announces a length of 0xffffffff but sends ten bytes of content before the socket closes, so
    // no record is ever complete.
    boost::asio::write(near, boost::asio::buffer(std::string("\x02\0\xff\xff\xff\xff only this", 16)));
    near.close();
    context.run();
    EXPECT_FALSE(to.isOpen());
    EXPECT_TRUE(receiver.ids.empty());
    // Sending on a connection that has closed must do no harm; it does not throw.
    to.send(RecordWriter(3));
}

TEST_F(FramedMessages, LetAReceiversErrorThrough) {
    Connection from(std::move(near), other), to(std::move(far), receiver);
    from.send(RecordWriter(4));
    EXPECT_THROW(context.run(), std::runtime_error);
}
