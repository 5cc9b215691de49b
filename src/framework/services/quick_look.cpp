#include "framework/services/quick_look.h"

#include <chrono>
#include <filesystem>
#include <future>
#include <memory>
#include <system_error>

#include "framework/base/paths.h"
#include "platform/loose_thread.h"

namespace quor {

QuickLook lookQuickly(const String& path) {
    using std::filesystem::file_status;
    const auto answer = std::make_shared<std::promise<file_status>>();
    auto result = answer->get_future();
    platform::LooseThread::start([answer, file = toSystemPath(path)] {
        std::error_code isUnknown;
        answer->set_value(std::filesystem::status(file, isUnknown));
    });
    if (result.wait_for(std::chrono::seconds(2)) != std::future_status::ready) return {};
    const file_status status = result.get();
    return {true, exists(status), is_directory(status)};
}

} // namespace quor
