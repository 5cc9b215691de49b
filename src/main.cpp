#include <wx/app.h>
#include <wx/frame.h>

namespace {

class Application : public wxApp {
  public:
    bool OnInit() override {
        if (!wxApp::OnInit()) return false;
        auto* window = new wxFrame(nullptr, wxID_ANY, wxString::FromUTF8("Varneth"));
        return window->Show();
    }
};

} // namespace

wxIMPLEMENT_APP(Application);
