#include "docking/main_dock_panel.h"

#include <map>
#include <random>

#include <wx/panel.h>

#include "docking/class_registry.h"
#include "docking/dock_document.h"
#include "docking/dock_splitter.h"
#include "docking/docked_window.h"
#include "framework/serial/xml/archive_xml_doc.h"
#include "support/window_test.h"

namespace {

using DockedPtr = quor::RefCountedGuardedPtr<DockedWindow>;

/// A window that layouts know by its colour.
class Sheet final : public wxPanel {
  public:
    Sheet(wxWindow* parent, int number) : wxPanel(parent), number(number) {
        SetBackgroundColour(wxColour(40 * number % 256, 90 * number % 256, 200));
        all[number] = this;
    }
    ~Sheet() override { all.erase(number); }

    const int number;
    static inline std::map<int, Sheet*> all;

    static void registerClass() {
        const auto create = [](wxWindow*) -> wxWindow* { return all.at(loading); };
        panelClassRegistry().add<Sheet>("Sheet", {create, nullptr});
    }
    static inline int loading = 1;
};

class DockPanels : public WindowTest {
  protected:
    DockPanels() { settle(); }

    DockedPtr dock(int number, DockPosition position, DockComponent* target = nullptr) {
        const DockedPtr docked = new DockedWindow(new Sheet(frame, number), quor::String("%0").arg(number));
        EXPECT_TRUE(panel->add(docked, position, target));
        settle();
        return docked;
    }

    MainDockPanel* const panel = new MainDockPanel(frame);
};

TEST_F(DockPanels, ShowWindowsWhereTheyAreDocked) {
    const DockComponentPtr document = new DockDocument(new Sheet(frame, 1));
    ASSERT_TRUE(panel->add(document, DockRight));
    dock(2, DockLeft);
    dock(3, DockBottom, document.get());
    settle();
    keepPicture(*panel, "docked_windows");
    EXPECT_EQ(Sheet::all[1]->GetParent(), panel);
}

} // namespace
