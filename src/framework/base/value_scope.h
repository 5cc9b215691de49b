#pragma once

#include <type_traits>
#include <utility>

namespace quor {

/// Gives a variable another value as long as this object exists, and then restores the old one.
template <class Value>
class ValueScope {
  public:
    ValueScope(Value& variable, std::type_identity_t<Value> value)
        : variable(variable), before(std::exchange(variable, value)) {}
    ValueScope(const ValueScope&) = delete;
    ValueScope& operator=(const ValueScope&) = delete;
    ~ValueScope() { variable = before; }

  private:
    Value& variable;
    const Value before;
};

} // namespace quor
