#pragma once

#include "ecu/extension/name_patterns.h"
#include "framework/base/string_list.h"

namespace quorcom {

class EcuObject;

/// Tells by their names which options select one kind of pin.
class OptionFilter {
  public:
    class Patterns {
      public:
        /// Leaves out one with a bad wildcard, and answers that.
        std::optional<char32_t> add(const quor::String& pattern);
        const quor::StringList& texts() const { return added; }
        /// By its name, or one that it once had.
        bool matches(const EcuObject& object) const;

      private:
        quor::StringList added;
        NamePatternSet set;
    };

    Patterns include, exclude;

    /// An option that isn't excluded passes when it is included, or when an object that shares its bytes is
    /// included and not excluded.
    bool matches(const EcuObject& option) const;
};

} // namespace quorcom
