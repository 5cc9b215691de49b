#pragma once

#include "framework/base/guarded_object.h"
#include "framework/base/string.h"

namespace quor {

/// The base of all ports, to CAN buses and to displays.
class Port : public RefCountedGuardedObject {
  public:
    /// Returns a sentence that tells the user why the last opening has failed. Empty if unknown.
    const String& openFailure() const { return failure; }

  protected:
    /// Writes to the log what happens while the port opens.
    virtual void note(const String& text, bool isProblem = false);
    void setOpenFailure(const String& reason) { failure = reason; }

  private:
    String failure;
};

} // namespace quor
