#pragma once

#include <memory>

#include "framework/base/guarded_object.h"

class Setup;
class wxEvent;
class wxKeyEvent;

/// Makes one undo step of all that a held key repeats in the open setup, for as long as it lives.
class HeldKeySteps final : public quor::GuardedObject {
  public:
    HeldKeySteps();

  private:
    void note(wxEvent& event);
    void onKeyDown(const wxKeyEvent& event);
    void end();

    int heldKey = 0; // as the keyboard calls it; 0 for none
    bool isDeleting = false;
    unsigned firstStep = 0;
    std::weak_ptr<Setup> setup;
};
