#pragma once

#include "features/channels/channel_editor_page.h"
#include "features/channels/page_controls.h"
#include "framework/models/model_proxy_sort.h"
#include "setup/sensors/sensor_library.h"

namespace qwx {
class AbstractModelGrid;
class HtmlView;
class ModelComboBox;
} // namespace qwx

/// Shows the sensor library by category, and copies the sensor that the user picks into the channel.
class ChannelEditorPageLibrary final : public ChannelEditorPage {
  public:
    explicit ChannelEditorPageLibrary(wxWindow* parent);
    ~ChannelEditorPageLibrary() override;

  private:
    using Sensor = std::shared_ptr<SensorLibraryItem>;

    void layOut();
    void rememberSorting();
    void refresh() override;
    void showCategory(const quor::ModelIndex& index);
    void showChosen();
    void onSelectionChanged();
    void setNotes(const quor::String& text);

    SensorLibrary* library = nullptr; // null if it can't be read
    std::shared_ptr<SensorCategory> category;
    Sensor chosen; // the channel's present sensor
    quor::ModelProxySort sorted;
    PageControls controls{this, "ChannelEditorPageLibrary"};
    qwx::ModelComboBox* const categories;
    qwx::AbstractModelGrid* const list;
    qwx::HtmlView* const notes;
    bool isSelecting = false;
};
