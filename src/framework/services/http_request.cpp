#include "framework/services/http_request.h"

#include <curl/curl.h>

#include <algorithm>
#include <condition_variable>
#include <mutex>
#include <set>
#include <thread>
#include <utility>

#include "framework/base/exception.h"
#include "framework/base/log.h"
#include "framework/base/message_delegate_server.h"
#include "framework/base/text_encoding.h"
#include "framework/base/translate.h"

namespace quor::http {

namespace {

constexpr long secondsToConnect = 30;
/// A request ends if the server sends nothing for so long.
constexpr long secondsOfSilence = 60;
constexpr long mostRedirections = 10;
constexpr int millisecondsBetweenChecks = 1000;

bool hasScheme(const String& url, std::wstring_view scheme) {
    return url.Lower().StartsWith(String(scheme));
}

bool isSuccess(long status) {
    return status >= 200 && status < 300;
}

} // namespace

/// The part of a request that the HTTP library uses.
struct Request::Transfer {
    explicit Transfer(Request& request) : request(request), handle(curl_easy_init()) {}
    ~Transfer() {
        curl_easy_cleanup(handle);
        curl_slist_free_all(headers);
    }

    void configure();
    void addHeader(const std::string& line) { headers = curl_slist_append(headers, line.c_str()); }
    long status() const;
    Error outcome(CURLcode result) const;

    static size_t write(char* bytes, size_t, size_t length, void* transfer);
    static int reportProgress(void* transfer, curl_off_t expected, curl_off_t received, curl_off_t,
                              curl_off_t);

    Request& request;
    CURL* const handle;
    curl_slist* headers = nullptr;
    int writeError = Error::success;
    std::atomic<std::int64_t> received = 0;
    std::atomic<std::int64_t> expected = 0;
    std::atomic<bool> isDone = false;
};

/// The thread on which all requests run.
class Client {
  public:
    static Client& instance() {
        static Client client;
        return client;
    }

    void add(Request::Transfer& transfer) {
        const std::scoped_lock guard(lock);
        arriving.insert(&transfer);
        curl_multi_wakeup(multi);
    }

    /// Cancels the transfer, and waits until the thread doesn't use it any more.
    void remove(Request::Transfer& transfer) {
        std::unique_lock guard(lock);
        if (arriving.erase(&transfer) > 0 || !running.contains(&transfer)) return;
        leaving.insert(&transfer);
        curl_multi_wakeup(multi);
        hasLeft.wait(guard, [&] { return !running.contains(&transfer); });
    }

  private:
    Client() : multi(initialise()), thread([this](const std::stop_token& stop) { run(stop); }) {}
    ~Client() {
        thread.request_stop();
        curl_multi_wakeup(multi);
        thread.join();
        curl_multi_cleanup(multi);
        curl_global_cleanup();
    }

    static CURLM* initialise() {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        return curl_multi_init();
    }

    void run(const std::stop_token& stop) {
        while (!stop.stop_requested()) {
            exchangeTransfers();
            int count = 0;
            curl_multi_perform(multi, &count);
            readResults();
            curl_multi_poll(multi, nullptr, 0, millisecondsBetweenChecks, nullptr);
        }
    }

    void exchangeTransfers() {
        const std::scoped_lock guard(lock);
        for (Request::Transfer* transfer : arriving) curl_multi_add_handle(multi, transfer->handle);
        running.merge(arriving);
        for (Request::Transfer* transfer : std::exchange(leaving, {})) letGo(*transfer);
    }

    void readResults() {
        int waiting = 0;
        while (const CURLMsg* message = curl_multi_info_read(multi, &waiting)) {
            if (message->msg != CURLMSG_DONE) continue;
            char* known = nullptr;
            curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &known);
            auto& transfer = *reinterpret_cast<Request::Transfer*>(known);
            const Error error = transfer.outcome(message->data.result);
            const std::scoped_lock guard(lock);
            transfer.isDone = true;
            transfer.request.finish(error);
            letGo(transfer);
        }
    }

    void letGo(Request::Transfer& transfer) {
        if (running.erase(&transfer) == 0) return;
        leaving.erase(&transfer);
        curl_multi_remove_handle(multi, transfer.handle);
        hasLeft.notify_all();
    }

    CURLM* const multi;
    std::mutex lock;
    std::condition_variable hasLeft;
    std::set<Request::Transfer*> arriving, running, leaving;
    std::jthread thread;
};

size_t Request::Transfer::write(char* bytes, size_t, size_t length, void* self) {
    auto& transfer = *static_cast<Transfer*>(self);
    if (!isSuccess(transfer.status())) return 0; // ignores the page that explains an error
    if (curl_off_t announced = 0;
        transfer.expected == 0 && // `reportProgress` is called only later
        curl_easy_getinfo(transfer.handle, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &announced) == CURLE_OK)
        transfer.expected = std::max<curl_off_t>(announced, 0);
    try {
        transfer.request.onData({bytes, length});
        return length;
    } catch (const std::system_error& error) {
        logging::Log::writeError("A download is given up: ", error.what());
        transfer.writeError = error.code().value();
        return 0;
    } catch (const std::exception& error) {
        logging::Log::writeError("A download can't be written: ", error.what());
        transfer.writeError = Error::writeFailed;
        return 0;
    }
}

int Request::Transfer::reportProgress(void* self, curl_off_t expected, curl_off_t received, curl_off_t,
                                      curl_off_t) {
    auto& transfer = *static_cast<Transfer*>(self);
    transfer.expected = expected;
    transfer.received = received;
    return 0;
}

long Request::Transfer::status() const {
    long status = 0;
    curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
    return status;
}

Error Request::Transfer::outcome(CURLcode result) const {
    if (writeError != Error::success) return {writeError};
    const long answered = status();
    if (answered != 0 && !isSuccess(answered)) return {Error::badStatus, int(answered)};
    if (result == CURLE_OK) return {};
    logging::Log::writeError("HTTP request failed: ", curl_easy_strerror(result));
    return {firstHttpError + int(result)};
}

void Request::Transfer::configure() {
    const RequestOptions& options = request.options;
    const std::string url = request.url.toUtf8();
    // A request over HTTPS must not be redirected to an address without encryption.
    const char* const redirections = hasScheme(request.url, L"https:") ? "https" : "http,https";
    curl_easy_setopt(handle, CURLOPT_URL, url.c_str());
    curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(handle, CURLOPT_REDIR_PROTOCOLS_STR, redirections);
    curl_easy_setopt(handle, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(handle, CURLOPT_MAXREDIRS, mostRedirections);
    curl_easy_setopt(handle, CURLOPT_USERAGENT, "QUORPostman/1.1");
    curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(handle, CURLOPT_CONNECTTIMEOUT, secondsToConnect);
    curl_easy_setopt(handle, CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(handle, CURLOPT_LOW_SPEED_TIME, secondsOfSilence);
    curl_easy_setopt(handle, CURLOPT_PRIVATE, this);
    curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, write);
    curl_easy_setopt(handle, CURLOPT_WRITEDATA, this);
    curl_easy_setopt(handle, CURLOPT_NOPROGRESS, 0L);
    curl_easy_setopt(handle, CURLOPT_XFERINFOFUNCTION, reportProgress);
    curl_easy_setopt(handle, CURLOPT_XFERINFODATA, this);
    if (!options.body.empty()) {
        curl_easy_setopt(handle, CURLOPT_POSTFIELDS, options.body.data());
        curl_easy_setopt(handle, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(options.body.size()));
    }
    if (options.verb != "GET" || !options.body.empty())
        curl_easy_setopt(handle, CURLOPT_CUSTOMREQUEST, options.verb.c_str());
    for (const std::string& type : options.acceptTypes) addHeader("Accept: " + type);
    if (!options.contentType.empty()) addHeader("Content-Type: " + options.contentType);
    curl_easy_setopt(handle, CURLOPT_HTTPHEADER, headers);
}

Request::Request(String url, RequestOptions options)
    : url(std::move(url)), options(std::move(options)), transfer(std::make_unique<Transfer>(*this)) {}

Request::~Request() {
    abort();
}

void Request::start() {
    if (!hasScheme(url, L"http://") && !hasScheme(url, L"https://"))
        throw Exception(translate("URL parse error"));
    transfer->configure();
    Client::instance().add(*transfer);
}

void Request::abort() {
    Client::instance().remove(*transfer);
}

void Request::finish(Error error) {
    MessageDelegateServer::instance().post([request = GuardedPtr<Request>(this), error] {
        if (request) request->finished.emit(error, *request);
    });
}

Progress Request::progress() const {
    return {transfer->received, transfer->expected, transfer->isDone};
}

String Request::contentType() const {
    const char* type = nullptr;
    curl_easy_getinfo(transfer->handle, CURLINFO_CONTENT_TYPE, &type);
    return type ? String(type) : String();
}

void MemoryDownloadRequest::onData(std::string_view piece) {
    if (content.size() + piece.size() > largestAnswer) {
        content = {};
        throw std::system_error(EFBIG, std::generic_category());
    }
    content += piece;
}

String MemoryDownloadRequest::resultAsString() const {
    const std::string type = String(contentType().Lower()).toUtf8();
    static constexpr std::string_view label = "charset=";
    const size_t start = type.find(label);
    std::string charset = start == std::string::npos ? "utf-8" : type.substr(start + label.size());
    charset = charset.substr(0, charset.find(';'));
    std::erase_if(charset, [](char character) { return character == '"' || character == ' '; });
    if (charset == "utf-8") return String(decodeUtf8(content));
    if (charset == "utf-16") {
        std::u16string units(content.size() / 2, u'\0');
        for (size_t unit = 0; unit < units.size(); ++unit)
            units[unit] = char16_t(uint8_t(content[2 * unit]) | uint8_t(content[2 * unit + 1]) << 8);
        return String(decodeUtf16(units));
    }
    return String(fromAnsi(content));
}

} // namespace quor::http
