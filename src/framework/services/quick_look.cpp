#include "framework/services/quick_look.h"

#include <chrono>
#include <filesystem>
#include <future>
#include <memory>
#include <system_error>

#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "platform/loose_thread.h"

namespace quor {

QuickLook look(const String& path) {
    std::error_code isUnknown;
    const std::filesystem::file_status status = std::filesystem::status(toSystemPath(path), isUnknown);
    return {true, exists(status), is_directory(status), isReadOnlyFile(path)};
}

QuickLook lookQuickly(const String& path) {
    const auto answer = std::make_shared<std::promise<QuickLook>>();
    auto result = answer->get_future();
    platform::LooseThread::start([answer, path] { answer->set_value(look(path)); });
    return result.wait_for(std::chrono::seconds(2)) == std::future_status::ready ? result.get() : QuickLook();
}

} // namespace quor
