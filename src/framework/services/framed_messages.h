#pragma once

#include <array>
#include <concepts>
#include <cstdint>
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility> // the next header needs it

#include <boost/asio/local/stream_protocol.hpp>
#include <boost/endian/conversion.hpp>

/// Messages between programs on the same machine: an id, a length, and a body of numbers and texts.
namespace Message {

/// Thrown for an invalid message.
class RecordException : public std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// Thrown when a message's body ends before the value that is to be read.
class RecordExceptionRead : public RecordException {
  public:
    RecordExceptionRead() : RecordException("Message Read Error") {}
};

template <class Value>
concept Number = std::integral<Value> || std::floating_point<Value>;

/// A received message. Its body is valid only during the call of the handler.
class Record {
  public:
    Record(std::uint16_t id, std::string_view body) : number(id), rest(body) {}

    std::uint16_t id() const { return number; }

    std::string_view read(size_t count);
    template <Number Value>
    Value read() {
        const std::string_view bytes = read(sizeof(Value));
        return boost::endian::endian_load<Value, sizeof(Value), boost::endian::order::little>(
            reinterpret_cast<const unsigned char*>(bytes.data()));
    }
    /// Reads a text, which ends with a 0 byte.
    std::string readString();

  private:
    std::uint16_t number;
    std::string_view rest;
};

/// Builds a message.
class RecordWriter {
  public:
    explicit RecordWriter(std::uint16_t id);

    RecordWriter& writeBytes(std::string_view bytes);
    template <Number Value>
    RecordWriter& write(Value value) {
        std::array<unsigned char, sizeof(Value)> bytes;
        boost::endian::endian_store<Value, sizeof(Value), boost::endian::order::little>(bytes.data(), value);
        return writeBytes({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
    }
    RecordWriter& writeString(std::string_view text);

    /// Returns the whole message, ready to be sent.
    std::string finish() &&;

  private:
    std::string message;
};

class Handler {
  public:
    virtual ~Handler() = default;
    /// Called for each message. If this throws, no further message is read.
    virtual void handleMessage(Record& record) = 0;
};

/// Sends and receives messages over an open socket. Use it only on the thread that runs the socket's context.
/// A failure closes the connection.
class Connection {
  public:
    using Socket = boost::asio::local::stream_protocol::socket;

    /// The handler must outlive the connection.
    Connection(Socket socket, Handler& handler);
    ~Connection();

    /// Calls `onWritten` once the message is sent. If sending fails, `onWritten` is never called.
    void send(RecordWriter message, std::function<void()> onWritten = {});
    bool isOpen() const;
    /// True if messages are waiting to be sent.
    bool isWriting() const;
    /// Returns the descriptor of the socket; negative once it is closed.
    int descriptor() const;
    void close();

  private:
    class Link;

    const std::shared_ptr<Link> link;
};

/// Waits for other programs that connect to a name.
class PipeAcceptor {
  public:
    using Accepted = std::function<void(const boost::system::error_code& error, Connection::Socket socket)>;

    /// Throws a `std::runtime_error` if the name can't be used.
    PipeAcceptor(boost::asio::io_context& context, const std::string& name);
    PipeAcceptor(const PipeAcceptor&) = delete;
    ~PipeAcceptor();

    /// Waits for one program. Another call replaces the handler.
    void accept(Accepted handler);
    int descriptor() { return acceptor.native_handle(); }

  private:
    boost::asio::local::stream_protocol::acceptor acceptor;
    std::string path;
    std::shared_ptr<Accepted> pending;
};

/// Connects to the program that serves this name. Tries for a moment, as that program may still be starting.
/// Throws a `boost::system::system_error` if no program serves the name.
Connection::Socket connectTo(boost::asio::io_context& context, const std::string& name);

} // namespace Message
