#pragma once

#include <vector>

#include "framework/models/model.h"
#include "setup/model/setup_update_listener.h"
#include "setup/panels/app_panel.h"

class Screen;
class ScreenLibraryPanel;
class ScreenPage;

/// The page "Screens". It shows the setup's screens as tiles. The user can drag them into another order, run
/// commands on them, and open one for design by a double click.
class ScreensTab final : public AppPanel, private SetupUpdateListener {
  public:
    explicit ScreensTab(wxWindow* parent);
    ~ScreensTab() override;

    ScreenLibraryPanel& tiles() const { return *library; }
    /// Returns the page of the first selected tile, or null.
    ScreenPage* currentPage() const;
    std::vector<ScreenPage*> selectedPages() const;

    void setSetup(const std::shared_ptr<Setup>& newSetup) override;
    /// Moves the focus to the tiles.
    void SetFocus() override;

    void screenClear() override;
    void screenMove() override;
    void screenDuplicate() override;
    void screenImport() override;
    void screenExport() override;
    void screenEnable() override;

    bool canScreenClear() override;
    bool canScreenMove() override;
    bool canScreenDuplicate() override { return canScreenImport(); }
    bool canScreenImport() override;
    bool canScreenExport() override { return hasOnePage(); }
    bool canScreenEnable() override;

  private:
    void addContextMenuItems(qwx::MenuPopup& menu) override;
    void onEndUpdate(bool hadEvents) override;
    void OnInternalIdle() override;

    /// Returns the pages of the setup; null without a setup.
    Screen* screen() const;
    bool isEditable() const;
    bool hasOnePage() const { return selectedPages().size() == 1; }
    /// Moves the dropped pages. Returns true if any were moved.
    bool onDrop(quor::ModelDrop where, uint16_t target, const std::vector<uint16_t>& ids);
    void onActivate(uint16_t id);

    ScreenLibraryPanel* const library;
    bool isStale = false;
};
