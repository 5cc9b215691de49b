#include "framework/services/answering_disk.h"

#include <chrono>
#include <future>
#include <memory>
#include <thread>

#include "framework/services/files.h"

namespace quor {

bool answersSoon(const String& path) {
    const auto answer = std::make_shared<std::promise<void>>();
    std::thread([answer, path] {
        pathExists(path);
        answer->set_value();
    }).detach(); // who waits for its end waits for the disk
    return answer->get_future().wait_for(std::chrono::milliseconds(500)) == std::future_status::ready;
}

} // namespace quor
