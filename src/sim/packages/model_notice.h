#pragma once

#include <functional>
#include <memory>

#include "framework/base/guarded_object.h"
#include "framework/base/string.h"

namespace qwx {
class Notification;
}

/// A notification with a button that loads a model package. It stays until the user closes it, or until
/// `reset`. Only the button of the newest notification works.
class ModelNotice final : public quor::GuardedObject {
  public:
    explicit ModelNotice(const char* key) : key(key) {}
    ~ModelNotice() override { reset(); }

    /// Shows a notification in place of the last one. The text is plain text, and not HTML.
    void post(const quor::String& text, const quor::String& buttonLabel, std::function<void()> act);
    void reset();

  private:
    const std::string key;
    std::weak_ptr<qwx::Notification> posted;
    uint64_t generation = 0;
};
