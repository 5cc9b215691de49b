#include "framework/services/framed_messages.h"

#include <algorithm>
#include <boost/asio/io_context.hpp>
#include <boost/asio/read.hpp>
#include <boost/asio/write.hpp>
#include <chrono>
#include <deque>
#include <thread>
#include <vector>

#include "framework/base/log.h"
#include "platform/local_socket.h"

namespace Message {

namespace {

constexpr size_t headerSize = 6;
/// Memory for a body is allocated piece by piece, since a message may claim any length.
constexpr size_t pieceSize = 1 << 16;
constexpr int attempts = 20;
constexpr auto pauseBetweenAttempts = std::chrono::milliseconds(10);

} // namespace

std::string_view Record::read(size_t count) {
    if (rest.size() < count) throw RecordExceptionRead();
    const std::string_view bytes = rest.substr(0, count);
    rest.remove_prefix(count);
    return bytes;
}

std::string Record::readString() {
    const size_t end = rest.find('\0');
    if (end == std::string_view::npos) throw RecordExceptionRead();
    return std::string(read(end + 1).substr(0, end));
}

RecordWriter::RecordWriter(std::uint16_t id) {
    write(id).write(std::uint32_t(0));
}

RecordWriter& RecordWriter::writeBytes(std::string_view bytes) {
    message += bytes;
    return *this;
}

RecordWriter& RecordWriter::writeString(std::string_view text) {
    writeBytes(text.substr(0, text.find('\0')));
    message += '\0';
    return *this;
}

std::string RecordWriter::finish() && {
    boost::endian::store_little_u32(reinterpret_cast<unsigned char*>(&message[2]),
                                    std::uint32_t(message.size() - headerSize));
    return std::move(message);
}

/// The state of a connection, which lives on until the last read or write has ended.
class Connection::Link : public std::enable_shared_from_this<Link> {
  public:
    Link(Socket socket, Handler& handler) : socket(std::move(socket)), handler(&handler) {}

    bool isOpen() const { return handler != nullptr; }
    bool isWriting() const { return isOpen() && !sending.empty(); }
    int descriptor() { return socket.native_handle(); }

    void close() {
        handler = nullptr;
        boost::system::error_code ignored;
        socket.close(ignored);
    }

    void readHeader() {
        boost::asio::async_read(socket, boost::asio::buffer(header),
                                [self = shared_from_this()](const auto& error, size_t) {
                                    if (self->goesOn("Host IO read error:", error)) self->beginBody();
                                });
    }

    void send(std::string message, std::function<void()> onWritten) {
        if (!isOpen()) return;
        waiting.push_back({std::move(message), std::move(onWritten)});
        if (sending.empty()) write();
    }

  private:
    struct Outgoing {
        std::string message;
        std::function<void()> onWritten;
    };

    bool goesOn(const char* failure, const boost::system::error_code& error) {
        if (!isOpen()) return false;
        if (!error) return true;
        if (error != boost::asio::error::operation_aborted)
            quor::logging::Log::writeError(failure, error.message());
        close();
        return false;
    }

    void beginBody() {
        body.clear();
        readBody(boost::endian::load_little_u32(&header[2]));
    }

    void readBody(size_t missing) {
        if (missing == 0) {
            Record record(boost::endian::load_little_u16(&header[0]), body);
            handler->handleMessage(record);
            if (isOpen()) readHeader();
            return;
        }
        const size_t count = std::min(missing, pieceSize);
        body.resize(body.size() + count);
        boost::asio::async_read(socket, boost::asio::buffer(&body[body.size() - count], count),
                                [self = shared_from_this(), missing, count](const auto& error, size_t) {
                                    if (self->goesOn("Host IO read error:", error))
                                        self->readBody(missing - count);
                                });
    }

    /// Sends all waiting messages in one write.
    void write() {
        sending.swap(waiting);
        std::vector<boost::asio::const_buffer> buffers;
        for (const Outgoing& each : sending) buffers.push_back(boost::asio::buffer(each.message));
        boost::asio::async_write(socket, buffers, [self = shared_from_this()](const auto& error, size_t) {
            if (self->goesOn("Host IO write error:", error)) self->tellWritten();
        });
    }

    void tellWritten() {
        const auto written = std::exchange(sending, {});
        if (!waiting.empty()) write();
        for (const Outgoing& each : written)
            if (each.onWritten) each.onWritten();
    }

    Socket socket;
    Handler* handler; ///< null once the link is closed
    std::array<unsigned char, headerSize> header{};
    std::string body;
    std::deque<Outgoing> waiting;
    std::deque<Outgoing> sending;
};

Connection::Connection(Socket socket, Handler& handler)
    : link(std::make_shared<Link>(std::move(socket), handler)) {
    link->readHeader();
}

Connection::~Connection() {
    link->close();
}

void Connection::send(RecordWriter message, std::function<void()> onWritten) {
    link->send(std::move(message).finish(), std::move(onWritten));
}

bool Connection::isOpen() const {
    return link->isOpen();
}

void Connection::close() {
    link->close();
}

bool Connection::isWriting() const {
    return link->isWriting();
}

int Connection::descriptor() const {
    return link->descriptor();
}

PipeAcceptor::PipeAcceptor(boost::asio::io_context& context, const std::string& name) try
    : acceptor(context) {
    path = platform::localSocketPath(name).native();
    acceptor = {context, boost::asio::local::stream_protocol::endpoint(path)};
} catch (const std::runtime_error& error) {
    throw std::runtime_error(std::string("Failed to open pipe acceptor: ") + error.what());
}

PipeAcceptor::~PipeAcceptor() {
    std::error_code ignored;
    std::filesystem::remove(path, ignored);
}

void PipeAcceptor::accept(Accepted handler) {
    acceptor.cancel();
    pending = std::make_shared<Accepted>(std::move(handler));
    acceptor.async_accept([wanted = std::weak_ptr(pending)](const auto& error, Connection::Socket socket) {
        if (const auto accepted = wanted.lock()) (*accepted)(error, std::move(socket));
    });
}

Connection::Socket connectTo(boost::asio::io_context& context, const std::string& name) {
    const boost::asio::local::stream_protocol::endpoint endpoint(platform::localSocketPath(name).native());
    boost::system::error_code error;
    for (int attempt = 0; attempt < attempts; ++attempt) {
        Connection::Socket socket(context);
        socket.connect(endpoint, error);
        if (!error) return socket;
        std::this_thread::sleep_for(pauseBetweenAttempts);
    }
    throw boost::system::system_error(error, name);
}

} // namespace Message
