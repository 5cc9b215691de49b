#pragma once

#include <cstdint>
#include <functional>

namespace quor {
class UndoHandler;
}

namespace qwx {

/// Answers the steps in which the open document was edited, or null. The program sets it.
inline std::function<quor::UndoHandler*()> documentSteps;

/// Those that a field makes, for Escape: what it takes back may have changed more than the field's own value.
class FieldSteps {
  public:
    FieldSteps() = default;
    /// They begin now.
    static FieldSteps begin();
    /// The last one has been made so far.
    void end();

    /// Whether nobody else has edited the document since.
    bool areNewest() const;
    /// False when there are none, or others have followed.
    bool undo() const;

  private:
    quor::UndoHandler* document = nullptr;
    unsigned start = 0;
    uint64_t stamp = 0; // after the last one
};

} // namespace qwx
