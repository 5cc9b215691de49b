#pragma once

#include "ecu/extension/name_patterns.h"
#include "framework/base/string_list.h"

namespace quorcom {

class EcuObject;

/// Determines by their names which options select one kind of pin.
class OptionFilter {
  public:
    class Patterns {
      public:
        /// Adds a pattern. One with a bad wildcard isn't added, and the function returns its `badWildcard`.
        std::optional<char32_t> add(const quor::String& pattern);
        const quor::StringList& texts() const { return added; }
        /// True if a pattern matches the name or an old name of the object.
        bool matches(const EcuObject& object) const;

      private:
        quor::StringList added;
        NamePatternSet set;
    };

    Patterns include, exclude;

    /// True if the option is included and not excluded. Another object with the same bytes may be included
    /// instead of the option, if it isn't excluded, either.
    bool matches(const EcuObject& option) const;
};

} // namespace quorcom
