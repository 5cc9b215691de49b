#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"

namespace quor::http {

/// How a request ended. Codes are those of `systemErrorText`, and these.
struct Error {
    static constexpr int success = 0;
    /// What arrived couldn't be written.
    static constexpr int writeFailed = 29;
    /// The server answered with the status that is told here, which is none from 200 to 299.
    static constexpr int badStatus = 12153;

    int code = success;
    int httpStatus = 0;

    explicit operator bool() const { return code != success; }
    bool operator==(const Error&) const = default;
};

struct RequestOptions {
    std::string verb = "GET";
    /// Such as "text/xml"; without any, the server chooses.
    std::vector<std::string> acceptTypes = {};
    std::string contentType = {};
    /// Sent when it isn't empty.
    std::string body = {};
};

struct Progress {
    std::int64_t received = 0;
    /// 0 when the server doesn't tell.
    std::int64_t expected = 0;
    bool isDone = false;
};

/// One exchange with a server, over HTTP or HTTPS, on a thread that all requests share. It belongs to the UI
/// thread; destroying it ends the exchange, and then nothing more is heard of it.
class Request : public GuardedObject {
  public:
    explicit Request(String url, RequestOptions options = {});
    ~Request() override;

    /// Emitted once, on the UI thread, when the exchange has ended.
    const Signal<Error, Request&> finished;

    /// Throws an Exception for a text that is no URL of a server. A request starts once.
    void start();
    Progress progress() const;
    /// Of the last answer; empty when the server sent none. Known once the request has finished.
    String contentType() const;

  protected:
    /// A piece of the answer's body, on the client's thread. What it throws ends the exchange.
    virtual void onData(std::string_view piece) = 0;
    /// Ends the exchange and waits until its thread has let go. Whoever overrides `onData` calls it in the
    /// destructor.
    void abort();

  private:
    friend class Client;
    struct Transfer;

    void finish(Error error);

    const String url;
    const RequestOptions options;
    std::unique_ptr<Transfer> transfer;
};

/// Keeps the answer in memory. A longer one than the largest fails with EFBIG, and nothing of it is kept.
class MemoryDownloadRequest : public Request {
  public:
    static constexpr size_t largestAnswer = 4 << 20;

    using Request::Request;
    ~MemoryDownloadRequest() override { abort(); }

    const std::string& result() const { return content; }
    /// The answer as the text that its type says: UTF-8, UTF-16 or the ANSI code page. Without a word on that
    /// it is UTF-8.
    String resultAsString() const;

  protected:
    void onData(std::string_view piece) override;

  private:
    std::string content;
};

} // namespace quor::http
