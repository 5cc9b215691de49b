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

/// How a request ended. The code is one of those below, or one that `systemErrorText` knows.
struct Error {
    static constexpr int success = 0;
    /// The received data couldn't be written.
    static constexpr int writeFailed = 29;
    /// The server's answer had a status other than 200 to 299. `httpStatus` holds the status.
    static constexpr int badStatus = 12153;

    int code = success;
    int httpStatus = 0;

    explicit operator bool() const { return code != success; }
    bool operator==(const Error&) const = default;
};

struct RequestOptions {
    std::string verb = "GET";
    /// Content types, such as "text/xml". If there are none, the server chooses.
    std::vector<std::string> acceptTypes = {};
    std::string contentType = {};
    std::string body = {};
};

struct Progress {
    std::int64_t received = 0;
    /// 0 if the server doesn't tell the size.
    std::int64_t expected = 0;
    bool isDone = false;
};

/// An HTTP or HTTPS request. Use it on the UI thread only. Destroying it cancels the request.
class Request : public GuardedObject {
  public:
    explicit Request(String url, RequestOptions options = {});
    ~Request() override;

    /// Emitted once, on the UI thread, when the exchange has ended.
    const Signal<Error, Request&> finished;

    /// Starts the request. Throws an Exception if the URL doesn't begin with "http://" or "https://". Call
    /// this only once.
    void start();
    Progress progress() const;
    /// Returns the content type of the server's answer, once the request has finished.
    String contentType() const;

  protected:
    /// Called on a worker thread with a piece of the answer's body. If it throws, the request ends.
    virtual void onData(std::string_view piece) = 0;
    /// Cancels the request, and waits for its end. Classes that override `onData` must call this in their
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

/// Keeps the answer in memory. The request fails if the answer is longer than `largestAnswer`.
class MemoryDownloadRequest : public Request {
  public:
    static constexpr size_t largestAnswer = 4 << 20;

    using Request::Request;
    ~MemoryDownloadRequest() override { abort(); }

    const std::string& result() const { return content; }
    /// Returns the answer as text, decoded by the character set in its content type.
    String resultAsString() const;

  protected:
    void onData(std::string_view piece) override;

  private:
    std::string content;
};

} // namespace quor::http
