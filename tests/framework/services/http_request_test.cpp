/*
 * Checks HTTP requests against a small local server that gives prepared answers. A request is
 * started, works while the event loop runs, and tells its end through a signal with an error
 * value; the content is read from the request afterwards. The cases cover statuses, broken
 * answers, redirection, encodings, the size limit and destruction before the end.
 */
#include "framework/services/http_request.h"

#include "framework/base/exception.h"
#include "support/http_server.h"
#include "support/ui_thread.h"

using namespace quor::http;

namespace {

class HttpRequests : public UiThread {
  protected:
    Error run(Request& request) {
        // Ends are collected rather than just noted, so that a request which reports its end twice
        // is noticed.
        std::vector<Error> ends;
        request.finished.connect(&request, [&](Error error, Request&) { ends.push_back(error); });
        request.start();
        EXPECT_TRUE(runUntil([&] { return !ends.empty(); }));
        EXPECT_EQ(ends.size(), 1U);
        // Without any end, -1 makes the caller's comparison fail as well, and front() is not
        // called on an empty vector.
        return ends.empty() ? Error{-1} : ends.front();
    }
};

} // namespace

TEST_F(HttpRequests, EndAsTheServerAnswers) {
    // Without a length the answer ends with the connection. An answer that stops after 4 of 100
    // bytes is an error but keeps what has come, while the text sent with a 404 is dropped.
    const struct {
        const char* answer;
        Error error;
        const char* content;
    } cases[] = {
        {"HTTP/1.1 200 OK\r\nContent-Length: 4\r\n\r\ndash", {}, "dash"},
        {"HTTP/1.0 200 OK\r\n\r\nno length", {}, "no length"},
        {"HTTP/1.1 404 Not Found\r\nContent-Length: 4\r\n\r\noops", {Error::badStatus, 404}, ""},
        {"HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf", {12018}, "half"},
        {"", {12052}, ""},
    };
    for (const auto& each : cases) {
        HttpServer server({each.answer});
        MemoryDownloadRequest request(server.url());
        EXPECT_EQ(run(request), each.error) << each.answer;
        EXPECT_EQ(request.result(), each.content);
        // Holds after failures too: done means ended, not succeeded.
        EXPECT_TRUE(request.progress().isDone);
    }
}

TEST_F(HttpRequests, AskForTypesAndFollowRedirections) {
    HttpServer server(
        {"HTTP/1.1 302 Found\r\nLocation: /new\r\nContent-Length: 0\r\nConnection: close\r\n\r\n",
         "HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nok"});
    MemoryDownloadRequest request(server.url(), {.acceptTypes = {"application/xml", "text/*"}});
    EXPECT_EQ(run(request), Error());
    EXPECT_EQ(request.result(), "ok");
    const std::string asked = server.asked();
    EXPECT_NE(asked.find("GET /new"), std::string::npos);
    // Each accepted type gets a header line of its own, in the order given.
    EXPECT_NE(asked.find("Accept: application/xml\r\nAccept: text/*"), std::string::npos);
}

TEST_F(HttpRequests, ReadTextsInTheirEncoding) {
    // The UTF-16 bytes need an explicit length because they contain zeros. "\0000" is the zero
    // byte \000 followed by the digit 0, so the text is "30 °" with the low byte first, 8 bytes.
    // Without a charset the bytes are read as UTF-8.
    const struct {
        std::string type;
        std::string bytes;
    } cases[] = {
        {"text/xml", "30 \xc2\xb0"},
        {"text/xml; charset=\"UTF-8\"", "30 \xc2\xb0"},
        {"text/xml; charset=utf-16; v=1", std::string("3\0000\0 \0\xb0\0", 8)},
        {"text/xml; charset=ISO-8859-1", "30 \xb0"},
    };
    for (const auto& each : cases) {
        HttpServer server({"HTTP/1.1 200 OK\r\nContent-Type: " + each.type + "\r\n\r\n" + each.bytes});
        MemoryDownloadRequest request(server.url());
        run(request);
        EXPECT_EQ(request.resultAsString(), "30 °") << each.type;
    }
}

TEST_F(HttpRequests, GiveUpAnAnswerThatHasNoEnd) {
    // An answer of exactly the largest size is still accepted; one byte more ends in EFBIG with
    // nothing kept. As no length is announced, the excess shows only while reading.
    const std::string most(MemoryDownloadRequest::largestAnswer, 'x');
    for (const bool isTooLong : {false, true}) {
        HttpServer server({"HTTP/1.0 200 OK\r\n\r\n" + most + (isTooLong ? "x" : "")});
        MemoryDownloadRequest request(server.url());
        EXPECT_EQ(run(request), Error{isTooLong ? EFBIG : Error::success});
        EXPECT_EQ(request.result().size(), isTooLong ? 0 : most.size());
    }
}

TEST_F(HttpRequests, AreSilentOnceDestroyed) {
    HttpServer server({"HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nok"});
    bool isTold = false;
    {
        MemoryDownloadRequest request(server.url());
        request.finished.connect(&request, [&](Error, Request&) { isTold = true; });
        request.start();
        server.asked();
    }
    // Runs what may still be queued after the request is gone; its handler must not be called any
    // more.
    runPosted();
    EXPECT_FALSE(isTold);
    // The address is accepted by the constructor and refused at the start, since it is not one for
    // HTTP.
    MemoryDownloadRequest noServer("file:///etc/passwd");
    EXPECT_THROW(noServer.start(), quor::Exception);
}
