#include "framework/services/quick_look.h"

#include <chrono>
#include <future>
#include <memory>
#include <thread>

namespace quor {

QuickLook lookQuickly(const String& path) {
    using Answer = std::promise<std::optional<FileInfo>>;
    const auto answer = std::make_shared<Answer>();
    auto result = answer->get_future();
    std::thread([answer, path] {
        answer->set_value(getFileInfo(path));
    }).detach(); // who waits for its end waits for the disk
    if (result.wait_for(std::chrono::milliseconds(500)) != std::future_status::ready) return {};
    return {true, result.get()};
}

} // namespace quor
