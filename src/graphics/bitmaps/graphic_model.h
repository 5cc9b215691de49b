#pragma once

#include <map>
#include <memory>
#include <set>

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

/// A list of graphic sources in one column. Its texts are those of the sources, and asking for them decodes
/// no picture. For a row that doesn't exist all answers are empty.
class GraphicSourceModel : public quor::Model {
  public:
    virtual quor::GuardedPtr<GraphicSource> sourceAt(int row) const = 0;
    virtual quor::GuardedPtr<GraphicSource> sourceForItem(const quor::RCPtr<SetupItem>& item) const = 0;
    /// The setup's graphics, which the rows come from.
    virtual GraphicModel& graphicModel() = 0;

    /// What tells the row from all others: a graphic's whole path, or a selector's name.
    quor::String nameAt(int row) const;
    /// Of a selector its first one.
    quor::GuardedPtr<Graphic> graphicAt(int row) const;
    bool isSelectorRow(int row) const;

    /// Both answer the first row that fits, or the invalid index.
    quor::ModelIndex findByName(const quor::String& name) const;
    quor::ModelIndex findBySource(const quor::GuardedPtr<GraphicSource>& source) const;

    quor::String getText(const quor::ModelIndex& index,
                         quor::ValueRole role = quor::ValueRole::Text) const override;
    int columnCount(const quor::ModelIndex& parent = {}) const override;
};

/// The graphics of a setup: `setup.part<GraphicModel>()`. It says that it has changed when graphics come, go
/// or move, and when one gets another picture or name.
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
    /// False for a large picture while a worker decodes it. The model has changed when it is there.
    bool isAtHand(Graphic& graphic);
    /// -1 for an item that isn't listed.
    int rowOfItem(const quor::RCPtr<SetupItem>& item) const;

    // By the whole name of the file. Empty when there is none.
    quor::GuardedPtr<GraphicSource> findSourceByName(const quor::String& fileName) const;
    quor::GuardedPtr<Graphic> findGraphic(const quor::String& fileName) const;

    /// What the graphic of a file is called: like the file, or as the one that was made from it to fit the
    /// screen.
    quor::String nameOfFile(const quor::String& path) const;
    /// How its picture is read, also where the setup hasn't got it yet.
    PictureSource sourceOf(const quor::String& name) const;

    // Each of these is one undo step, and throws a quor::Exception for a picture that can't be had. No name
    // is there twice: the first four give the picture to the graphic that has the name, if there is one.

    quor::GuardedPtr<Graphic> findOrCreateGraphic(const quor::String& path);
    /// A display name stands for the path in the setup.
    quor::GuardedPtr<GraphicSource> addGraphicFromFile(const quor::String& path,
                                                       const quor::String& displayName = {});
    quor::GuardedPtr<GraphicSource> addPicture(const quor::String& name, const EncodedPicture& picture);
    quor::GuardedPtr<GraphicSource> addTemporary(std::unique_ptr<Graphic> temporary);
    /// It is called like "logo-64x32.png", and remembers how it is made from the original's file.
    quor::GuardedPtr<GraphicSource> addRescaledGraphic(const GraphicResizeParams& params,
                                                       const Graphic& original);
    quor::GuardedPtr<GraphicSource> addRescaledGraphic(const GraphicResizeParams& params,
                                                       const Graphic& original,
                                                       const EncodedPicture& rescaled);

  private:
    void onNodeEvent(const SetupNodeEvent& event) override;
    quor::GuardedPtr<GraphicSource> addGraphic(std::unique_ptr<Graphic> graphic) const;
    quor::String freeRescaledName(const quor::String& originalName, const GraphicResizeParams& params) const;

    Setup& setup;
    const quor::RCPtr<SetupGroup> group;
    /// Made when first asked for. Each keeps its item alive.
    mutable std::map<const SetupItem*, std::unique_ptr<GraphicSourceFile>> sources;
    std::set<const SetupItem*> decoding;
    std::unique_ptr<quor::AsyncService> decoders; ///< made for the first large picture
};

/// Gives the setups that are opened from now on their graphics and selectors. Called once, at program start,
/// and needs `plugInChannels`.
void plugInGraphics();
