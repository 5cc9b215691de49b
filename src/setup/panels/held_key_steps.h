#pragma once

#include <memory>

#include "framework/base/guarded_object.h"

class Setup;
class wxEvent;
class wxKeyEvent;

/// Combines the changes that a held key repeats in the open setup into one undo step.
class HeldKeySteps final : public quor::GuardedObject {
  public:
    HeldKeySteps();

  private:
    void note(wxEvent& event);
    void onKeyDown(const wxKeyEvent& event);
    void end();

    int heldKey = 0; // the raw key code; negative until the key repeats, 0 for none
    bool isDeleting = false;
    unsigned firstStep = 0;
    std::weak_ptr<Setup> setup;
};
