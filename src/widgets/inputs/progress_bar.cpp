/*
 * Shows a failure by a style sheet that paints the gauge's progress in the theme's error colour;
 * value and range stay untouched.
 */
#include "widgets/inputs/progress_bar.h"

#include "widgets/desktop/gtk_calls.h"

namespace qwx {

ProgressBar::ProgressBar(wxWindow* parent, int range) : wxGauge(parent, wxID_ANY, range) {}

void ProgressBar::setState(State state) {
    gtk::setStyleSheet(*this, state == State::Error
                                  ? "progress { background: @error_color; border-color: @error_color; }"
                                  : "");
}

} // namespace qwx
