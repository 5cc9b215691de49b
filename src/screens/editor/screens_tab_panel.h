#pragma once

#include "screens/editor/screen_panel.h"

class GaugeListPanel;
class GaugeTreePanel;
class LayoutLockedWarning;
class ScreenEditor;
class ScreenListPopup;

namespace quor {
class SettingsProperties;
}
namespace qwx {
class PropertyForm;
class SplitterLayout;
} // namespace qwx

/// The page "Design". It has the palette at the top, and below it the tree of gauges, the editor, and the
/// properties of the selection. The canvas carries out all commands.
class ScreensTabPanel final : public AppPanel {
  public:
    explicit ScreensTabPanel(wxWindow* parent);
    ~ScreensTabPanel() override;

    ScreenEditor& editor() const { return *screenEditor; }
    ScreenPanel& canvas() const;

    void setSetup(const std::shared_ptr<Setup>& newSetup) override;
    void showPage(uint16_t id) { canvas().setPage(id); }
    /// Shows a page, or selects a gauge on its page.
    bool showNode(const quor::RCPtr<SetupNode>& node) override;
    /// Moves the focus to the canvas.
    void SetFocus() override { canvas().SetFocus(); }
    bool Layout() override;

    void selectAll() override { canvas().selectAll(); }
    /// Deselects all gauges. If the focus is in the properties, moves it to the canvas instead.
    void selectNone() override;
    void cut() override { canvas().cut(); }
    void copy() override { canvas().copy(); }
    void paste() override { canvas().paste(); }
    bool deleteSelection() override { return canvas().deleteSelection(); }
    void group() override { canvas().group(); }
    void ungroup() override { canvas().ungroup(); }
    void raise() override { canvas().raise(); }
    void lower() override { canvas().lower(); }
    void raiseToTop() override { canvas().raiseToTop(); }
    void lowerToBottom() override { canvas().lowerToBottom(); }
    void selectPrevious() override { canvas().selectPrevious(); }
    void selectNext() override { canvas().selectNext(); }
    void screenClear() override { canvas().screenClear(); }
    void screenMove() override { canvas().screenMove(); }
    void screenDuplicate() override { canvas().screenDuplicate(); }
    void screenImport() override { canvas().screenImport(); }
    void screenExport() override { canvas().screenExport(); }
    /// Opens the tiles of all pages over the editor.
    void screenSelect() override;
    void screenEnable() override { canvas().screenEnable(); }

    bool canSelectAll() override { return canvas().canSelectAll(); }
    bool canSelectNone() override { return true; }
    bool canCut() override { return canvas().canCut(); }
    bool canCopy() override { return canvas().canCopy(); }
    bool canPaste() override { return canvas().canPaste(); }
    bool canDelete() override { return canvas().canDelete(); }
    bool canGroup() override { return canvas().canGroup(); }
    bool canUngroup() override { return canvas().canUngroup(); }
    bool canRaise() override { return canvas().canRaise(); }
    bool canLower() override { return canvas().canLower(); }
    bool canRaiseToTop() override { return canvas().canRaiseToTop(); }
    bool canLowerToBottom() override { return canvas().canLowerToBottom(); }
    bool canSelectPreviousNext() override { return canvas().canSelectPreviousNext(); }
    bool canScreenClear() override { return canvas().canScreenClear(); }
    bool canScreenMove() override { return canvas().canScreenMove(); }
    bool canScreenDuplicate() override { return canvas().canScreenDuplicate(); }
    bool canScreenImport() override { return canvas().canScreenImport(); }
    bool canScreenExport() override { return canvas().canScreenExport(); }
    bool canScreenEnable() override { return canvas().canScreenEnable(); }

  private:
    void connectParts();
    void applyLayoutLock();
    void layoutPaletteStrip();
    void selectPaletteType();
    void pasteProperties(const quor::String& text);
    quor::SettingsProperties layoutSettings() const;

    qwx::Panel* const strip;
    LayoutLockedWarning* const lockWarning;
    GaugeListPanel* const palette;
    GaugeTreePanel* const tree;
    ScreenEditor* const screenEditor;
    qwx::PropertyForm* const form;
    qwx::SplitterLayout* const leftSplitter;
    qwx::SplitterLayout* const mainSplitter;
    ScreenListPopup* chooser = nullptr; // null until it is needed
};
