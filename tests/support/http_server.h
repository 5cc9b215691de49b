#pragma once

#include <string>
#include <thread>
#include <utility>
#include <vector>

#include <boost/asio.hpp>

/// A server that answers each connection with the next of its texts, and then closes the connection.
class HttpServer {
  public:
    explicit HttpServer(std::vector<std::string> answers)
        : acceptor(context, {boost::asio::ip::address_v4::loopback(), 0}),
          thread([this, answers = std::move(answers)] {
              for (const std::string& answer : answers) {
                  boost::asio::ip::tcp::socket socket(context);
                  acceptor.accept(socket);
                  std::string request;
                  boost::asio::read_until(socket, boost::asio::dynamic_buffer(request), "\r\n\r\n");
                  requests += request;
                  boost::system::error_code hangUp; // if the client has read enough
                  boost::asio::write(socket, boost::asio::buffer(answer), hangUp);
              }
          }) {}
    ~HttpServer() {
        if (thread.joinable()) thread.join();
    }

    std::string url() const {
        return "http://127.0.0.1:" + std::to_string(acceptor.local_endpoint().port()) + "/feed";
    }
    /// Waits until all answers are sent, and returns all requests.
    const std::string& asked() {
        thread.join();
        return requests;
    }

  private:
    boost::asio::io_context context;
    boost::asio::ip::tcp::acceptor acceptor;
    std::string requests;
    std::thread thread;
};
