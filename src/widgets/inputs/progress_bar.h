#pragma once

#include <wx/gauge.h>

namespace qwx {

/// A progress bar that can also show that the work has failed.
class ProgressBar : public wxGauge {
  public:
    enum class State { Normal, Error };

    ProgressBar(wxWindow* parent, int range);

    void setState(State state);
};

} // namespace qwx
