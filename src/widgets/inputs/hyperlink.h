#pragma once

#include <wx/hyperlink.h>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"

namespace qwx {

/// A text that looks like a link. A click emits `clicked`. If nobody is connected, it opens the link's
/// address (`SetURL`) in the user's browser.
class Hyperlink : public wxGenericHyperlinkCtrl, public quor::GuardedObject {
  public:
    explicit Hyperlink(wxWindow* parent, const quor::String& label);

    const quor::Signal<> clicked;

  private:
    void takeColours();
};

} // namespace qwx
