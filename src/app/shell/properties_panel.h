#pragma once

#include <type_traits> // wx/weakref.h needs it

#include <wx/weakref.h>

#include "setup/panels/app_panel.h"

namespace qwx {
class PropertyGridPanel;
}

/// Shows the properties of the panel in which the user worked last.
class PropertiesPanel final : public AppPanel {
  public:
    explicit PropertiesPanel(wxWindow* parent);
    ~PropertiesPanel() override;

    /// Shows the present properties of the panel.
    void refresh(AppPanel* panel);

    void serializeProperties(quor::Archive& archive) override;
    void SetFocus() override;

  private:
    void onFocusChanged(wxWindow* focused);
    void followActivePanel();

    qwx::PropertyGridPanel* const grid;
    std::unique_ptr<quor::PropertyModel> shown;
    wxWeakRef<AppPanel> source;
    quor::SignalConnection sourceEnd;
    bool isFollowPosted = false;
};
