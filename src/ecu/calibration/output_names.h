#pragma once

#include <utility>
#include <vector>

#include "framework/base/string.h"

namespace quorcom {

/// The names that a user has given to outputs, in the order in which these were first named. Case matters.
class OutputNames {
  public:
    using Pair = std::pair<quor::String, quor::String>;

    const std::vector<Pair>& pairs() const { return entries; }
    /// Returns an empty text for an unknown key.
    quor::String value(const quor::String& key) const;
    void set(const quor::String& key, const quor::String& value);
    /// Returns false if the key is unknown.
    bool remove(const quor::String& key);

  private:
    std::vector<Pair> entries;
};

} // namespace quorcom
