#pragma once

#include <functional>
#include <memory>

#include "framework/base/guarded_object.h"
#include "framework/base/string.h"

namespace qwx {
class Notification;
}

/// A notification that offers a package by one button, and stays until it is answered or out of date. Only
/// the newest acts, and none once this is gone.
class ModelNotice final : public quor::GuardedObject {
  public:
    explicit ModelNotice(const char* key) : key(key) {}
    ~ModelNotice() override { reset(); }

    /// In the place of the last one. The text is plain.
    void post(const quor::String& text, const quor::String& buttonLabel, std::function<void()> act);
    void reset();

  private:
    const std::string key;
    std::weak_ptr<qwx::Notification> posted;
    uint64_t generation = 0;
};
