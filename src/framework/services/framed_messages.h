#pragma once

#include <array>
#include <concepts>
#include <cstdint>
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility> // the next one needs it

#include <boost/asio/local/stream_protocol.hpp>
#include <boost/endian/conversion.hpp>

/// Messages between this program and others on the same machine: a number, a length, and a body of numbers
/// and texts. Numbers are little-endian.
namespace Message {

class RecordException : public std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// A body ends before what was to be read from it.
class RecordExceptionRead : public RecordException {
  public:
    RecordExceptionRead() : RecordException("Message Read Error") {}
};

template <class Value>
concept Number = std::integral<Value> || std::floating_point<Value>;

/// A message that has arrived. Its body lives as long as the call that hands it over.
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
    /// A text ends with a byte 0.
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

    /// The whole message, ready to be sent.
    std::string finish() &&;

  private:
    std::string message;
};

class Handler {
  public:
    virtual ~Handler() = default;
    /// What this throws reaches whoever runs the connection's context, and no further message is read.
    virtual void handleMessage(Record& record) = 0;
};

/// Sends and receives messages over an open socket. All functions and calls belong on the thread that runs
/// the socket's context. A failure closes the connection for good, and is logged.
class Connection {
  public:
    using Socket = boost::asio::local::stream_protocol::socket;

    /// The handler outlives the connection.
    Connection(Socket socket, Handler& handler);
    ~Connection();

    /// `onWritten` is called once the message is sent, and never when that fails.
    void send(RecordWriter message, std::function<void()> onWritten = {});
    bool isOpen() const;
    /// Whether messages wait to be sent.
    bool isWriting() const;
    /// The system's number of the socket; negative once it is closed.
    int descriptor() const;
    void close();

  private:
    class Link;

    const std::shared_ptr<Link> link;
};

/// Serves a name, to which another program connects. Its socket's file goes with it.
class PipeAcceptor {
  public:
    using Accepted = std::function<void(const boost::system::error_code& error, Connection::Socket socket)>;

    /// Throws a `std::runtime_error` when the name can't be had.
    PipeAcceptor(boost::asio::io_context& context, const std::string& name);
    PipeAcceptor(const PipeAcceptor&) = delete;
    ~PipeAcceptor();

    /// Waits for one program. The handler isn't called once the acceptor is gone, or waits anew.
    void accept(Accepted handler);
    int descriptor() { return acceptor.native_handle(); }

  private:
    boost::asio::local::stream_protocol::acceptor acceptor;
    std::string path;
    std::shared_ptr<Accepted> pending;
};

/// Connects to the program that serves this name, which may need a moment to begin. Throws a
/// `boost::system::system_error` when nobody does.
Connection::Socket connectTo(boost::asio::io_context& context, const std::string& name);

} // namespace Message
