#pragma once

#include <map>
#include <memory>
#include <set>
#include <vector>

#include "framework/models/model.h"
#include "framework/services/async_service.h"
#include "graphics/bitmaps/graphic_source.h"
#include "setup/model/setup_group.h"

class GraphicModel;
struct EncodedPicture;
struct GraphicResizeParams;
struct PictureSource;
class wxBitmap;
class wxSize;

/// A list of graphic sources in one column. If a row doesn't exist, all functions return an empty value.
class GraphicSourceModel : public quor::Model {
  public:
    virtual quor::GuardedPtr<GraphicSource> sourceAt(int row) const = 0;
    virtual quor::GuardedPtr<GraphicSource> sourceForItem(const quor::RCPtr<SetupItem>& item) const = 0;
    /// Returns the list of all graphics in the setup.
    virtual GraphicModel& graphicModel() = 0;

    /// Returns the unique name of the row: a graphic's whole path, or a selector's name.
    quor::String nameAt(int row) const;
    /// Returns the row's graphic; for a selector, that of its first entry.
    quor::GuardedPtr<Graphic> graphicAt(int row) const;
    bool isSelectorRow(int row) const;

    /// Both functions return the first row that matches, or an invalid index.
    quor::ModelIndex findByName(const quor::String& name) const;
    quor::ModelIndex findBySource(const quor::GuardedPtr<GraphicSource>& source) const;

    quor::String getText(const quor::ModelIndex& index,
                         quor::ValueRole role = quor::ValueRole::Text) const override;
    int columnCount(const quor::ModelIndex& parent = {}) const override;
};

/// The graphics of a setup. Get it by `setup.part<GraphicModel>()`.
class GraphicModel final : public GraphicSourceModel, private SetupNodeListener {
  public:
    explicit GraphicModel(Setup& setup);
    ~GraphicModel() override;

    Setup& getSetup() const { return setup; }
    const quor::RCPtr<SetupGroup>& getGroup() const { return group; }

    int rowCount(const quor::ModelIndex& parent = {}) const override;
    quor::GuardedPtr<GraphicSource> sourceAt(int row) const override;
    quor::GuardedPtr<GraphicSource> sourceForItem(const quor::RCPtr<SetupItem>& item) const override;
    GraphicModel& graphicModel() override { return *this; }
    /// Returns true if the picture can be drawn at once. Otherwise a worker thread decodes the picture, and
    /// the model emits `changed` afterwards.
    bool prepareToDraw(Graphic& graphic);
    /// Returns -1 if the item isn't listed.
    int rowOfItem(const quor::RCPtr<SetupItem>& item) const;

    // These functions search for the whole path of a file. They return an empty pointer if no graphic has it.
    quor::GuardedPtr<GraphicSource> findSourceByName(const quor::String& fileName) const;
    quor::GuardedPtr<Graphic> findGraphic(const quor::String& fileName) const;

    /// Returns the name by which the setup stores a file's picture: the path, or the name of a resized
    /// version.
    quor::String nameOfFile(const quor::String& path) const;
    /// Returns where the picture of this name is loaded from.
    PictureSource sourceOf(const quor::String& name) const;

    // Each of these functions is one undo step, and throws a quor::Exception if the picture can't be loaded.
    // `addGraphicFromFile` and `addPicture` replace the picture of a graphic that has the name already.

    /// Returns the graphic of a file. Adds it if the setup doesn't have it yet.
    quor::GuardedPtr<Graphic> findOrCreateGraphic(const quor::String& path);
    /// Adds the picture of a file. If a display name is given, the graphic gets that name instead of the
    /// path.
    quor::GuardedPtr<GraphicSource> addGraphicFromFile(const quor::String& path,
                                                       const quor::String& displayName = {});
    quor::GuardedPtr<GraphicSource> addPicture(const quor::String& name, const EncodedPicture& picture);
    /// The graphic's name must be new.
    quor::GuardedPtr<GraphicSource> addTemporary(std::unique_ptr<Graphic> temporary);
    /// Adds a graphic with a name such as "logo-64x32.png", and stores how it was made from the original's
    /// file.
    quor::GuardedPtr<GraphicSource> addRescaledGraphic(const GraphicResizeParams& params,
                                                       const Graphic& original);
    quor::GuardedPtr<GraphicSource> addRescaledGraphic(const GraphicResizeParams& params,
                                                       const Graphic& original,
                                                       const EncodedPicture& rescaled);

  private:
    void onNodeEvent(const SetupNodeEvent& event) override;
    quor::GuardedPtr<GraphicSource> makeSource(std::unique_ptr<Graphic> graphic) const;
    quor::String freeRescaledName(const quor::String& originalName, const GraphicResizeParams& params) const;

    Setup& setup;
    const quor::RCPtr<SetupGroup> group;
    std::vector<quor::RCPtr<SetupItem>> listed; ///< the items of the group at its last event
    /// The sources of the items, made at their first use. Each keeps its item alive.
    mutable std::map<const SetupItem*, std::unique_ptr<GraphicSourceFile>> sources;
    std::set<const SetupItem*> decoding;
    std::unique_ptr<quor::AsyncService> decoders; ///< made for the first large picture
};

/// Adds a GraphicModel and a GraphicInputModel to each setup that is opened later. Called once at program
/// start. `plugInChannels` has to be called too.
void plugInGraphics();
