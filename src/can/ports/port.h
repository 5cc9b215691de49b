#pragma once

#include "framework/base/guarded_object.h"
#include "framework/base/string.h"

namespace quor {

/// The base of all ports, to CAN buses and to displays.
class Port : public RefCountedGuardedObject {
  public:
    /// Why the last attempt to open the port has failed, as a sentence for the user. Empty when it hasn't, or
    /// when its result says all that is known.
    const String& openFailure() const { return failure; }

  protected:
    /// Tells the log what has been found while the port opens.
    virtual void note(const String& text, bool isProblem = false);
    void setOpenFailure(const String& reason) { failure = reason; }

  private:
    String failure;
};

} // namespace quor
