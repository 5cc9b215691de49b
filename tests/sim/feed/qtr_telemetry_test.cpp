/*
 * Plays the server of a telemetry pipe against a real QtrTelemetry client. The fixture serves the
 * name, lets the client connect, writes framed JSON to the accepted socket and gathers what
 * valuesChanged tells. As the client works through the event loop, tests wait with runUntil before
 * they check.
 */
#include "sim/feed/qtr_telemetry.h"

#include <gmock/gmock.h>

#include "framework/log_lines.h"
#include "framework/services/framed_messages.h"
#include "framework/services/message_suppression.h"
#include "platform/local_socket.h"
#include "support/temporary_folder.h"
#include "support/window_test.h"

#include <boost/asio/io_context.hpp>
#include <boost/asio/write.hpp>

namespace {

// The tests use a folder of their own, as other runs may have a server with the same name. The variable is
// read only once, early in the process.
const TemporaryFolder runtimeFolder;
// Statics of one file are made in their order, so the folder exists before its path is set here.
[[maybe_unused]] const bool isRuntimeFolderSet =
    setenv("XDG_RUNTIME_DIR", runtimeFolder.path.c_str(), 1) == 0;

class QtrTelemetries : public WindowTest {
  protected:
    QtrTelemetries() {
        telemetry.valuesChanged.connect([this](const QtrChannelValues& values) { told.push_back(values); });
    }

    void connect() {
        // The name must be served before the client looks for it. The connection then waits in the
        // listening socket until context.run() calls this handler, which keeps the server's end
        // for send().
        acceptor.emplace(context, QtrTelemetry::pipeName).accept([this](const auto&, auto accepted) {
            socket = std::move(accepted);
        });
        ASSERT_TRUE(telemetry.connect());
        context.run();
    }

    void send(const char* json, uint16_t id = 0) {
        Message::RecordWriter message(id);
        message.writeString(json);
        boost::asio::write(socket, boost::asio::buffer(std::move(message).finish()));
    }

    boost::asio::io_context context;
    std::optional<Message::PipeAcceptor> acceptor;
    Message::Connection::Socket socket{context};
    QtrTelemetry telemetry;
    std::vector<QtrChannelValues> told;
};

TEST_F(QtrTelemetries, TellTheValuesThatHaveCome) {
    connect();
    send(R"({"bcn": true, "cd": [{"n": "RPM", "v": 3500}]})");
    // None of these raises the signal: broken JSON, a beacon that is no boolean, a channel without
    // a value and an entry that is no object. So the Speed message is the second one told.
    for (const char* nothing : {"{{{", R"({"bcn": 1})", R"({"cd": [{"n": "Oil"}, 5]})"}) send(nothing);
    send(R"({"cd": [{"n": "Speed", "v": 12.5}]})");
    ASSERT_TRUE(runUntil([&] { return told.size() == 2; }));
    EXPECT_TRUE(told[0].beacon);
    EXPECT_FALSE(told[1].beacon);
    // Channels add up over the messages, while the beacon is false again once a message leaves it
    // out.
    EXPECT_EQ(told[1].channels, (std::map<quor::String, double>{{"RPM", 3500}, {"Speed", 12.5}}));

    socket.close();
    EXPECT_TRUE(runUntil([&] { return !telemetry.isConnected(); }));
}

TEST_F(QtrTelemetries, HangUpAfterAnUnknownMessage) {
    const LogLines log;
    connect();
    send("{}", 1);
    ASSERT_TRUE(runUntil([&] { return !telemetry.isConnected(); }));
    EXPECT_THAT(log.lines,
                testing::Contains(testing::HasSubstr("QtrTelemetry exception: Unknown message ID")));
}

TEST_F(QtrTelemetries, TellWhyTheyCannotConnect) {
    const quor::MessageSuppression quiet;
    EXPECT_FALSE(telemetry.connect());
    EXPECT_THAT(quiet.lastMessage().toUtf8(), testing::StartsWith("Failed to connect\n\n"));
}

TEST_F(QtrTelemetries, FindANameServedOnlyOnce) {
    connect();
    EXPECT_THAT(
        [&] { Message::PipeAcceptor(context, QtrTelemetry::pipeName); },
        testing::ThrowsMessage<std::runtime_error>(testing::StartsWith("Failed to open pipe acceptor: ")));
    // The second acceptor fails, but it must leave the socket file of the first one in place.
    EXPECT_TRUE(exists(platform::localSocketPath(QtrTelemetry::pipeName)));
}

} // namespace
