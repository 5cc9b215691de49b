#pragma once

#include <memory>

#include "framework/base/guarded_object.h"
#include "framework/base/rc_object.h"
#include "framework/base/string.h"

class Graphic;
class GraphicSourceInput;
class SetupItem;

namespace quor {
enum class ValueRole : int;
}

/// Decides which graphic a gauge shows: none, always the same, or one that a selector chooses by a channel's
/// value. The setup's models own one source for each item, and destroy it with the item.
class GraphicSource : public quor::GuardedObject {
  public:
    /// The file's name without its folder, or the selector's name.
    virtual quor::String name() const = 0;
    /// The file's whole path, or the selector's name.
    virtual quor::String displayName() const { return name(); }
    /// Returns the text that lists show for a role.
    virtual quor::String text(quor::ValueRole role) const;
    /// The graphic's item or the selector's channel; null for no graphic.
    virtual quor::RCPtr<SetupItem> item() const = 0;

    /// Makes this the source of a gauge, as a part of the caller's undo step.
    virtual void assignTo(SetupItem& gauge) const = 0;

    virtual quor::GuardedPtr<Graphic> graphicForValue(double value) const;
    /// The number of entries. Each has a graphic, and the channel's value that selects it.
    virtual int count() const = 0;
    virtual quor::GuardedPtr<Graphic> graphicAt(int index) const = 0;
    virtual double valueAt(int index) const;

    virtual bool isInput() const { return false; }
    /// Returns null if this is no selector.
    quor::GuardedPtr<GraphicSourceInput> asInput();
};

/// One fixed graphic.
class GraphicSourceFile final : public GraphicSource {
  public:
    explicit GraphicSourceFile(std::unique_ptr<Graphic> graphic);
    ~GraphicSourceFile() override;

    quor::String name() const override;
    quor::String displayName() const override;
    quor::String text(quor::ValueRole role) const override;
    quor::RCPtr<SetupItem> item() const override;
    void assignTo(SetupItem& gauge) const override;
    int count() const override { return 1; }
    quor::GuardedPtr<Graphic> graphicAt(int index) const override;

  private:
    const std::unique_ptr<Graphic> graphic;
};

/// Returns the source that stands for no graphic. The whole program uses this one object.
quor::GuardedPtr<GraphicSource> nullGraphicSource();
/// These two functions return an empty pointer if the item is of another kind or has been removed.
quor::GuardedPtr<GraphicSource> graphicSourceForGraphic(const quor::RCPtr<SetupItem>& graphic);
quor::GuardedPtr<GraphicSource> graphicSourceForChannel(const quor::RCPtr<SetupItem>& channel);
/// Returns the source that is assigned to a gauge, or `nullGraphicSource`.
quor::GuardedPtr<GraphicSource> graphicSourceForGauge(const quor::RCPtr<SetupItem>& gauge);
/// Returns the graphic of an item of TID_BITMAP, and an empty pointer for other items.
quor::GuardedPtr<Graphic> graphicOfItem(const quor::RCPtr<SetupItem>& item);
