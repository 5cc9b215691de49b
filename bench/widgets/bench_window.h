#pragma once

#include <wx/frame.h>

#include "widgets/windows/app.h"

/// Returns the window that all benchmarks share, with a running application. Needs a display:
///
///     xvfb-run -a build-release/bin/widgets_bench
inline wxFrame& benchWindow() {
    static wxFrame* const frame = [] {
        static int argumentCount = 0;
        wxApp::SetInstance(new qwx::App);
        wxEntryStart(argumentCount, static_cast<char**>(nullptr));
        auto* const opened = new wxFrame(nullptr, wxID_ANY, wxString());
        opened->SetClientSize(800, 600);
        opened->Show();
        return opened;
    }();
    return *frame;
}
