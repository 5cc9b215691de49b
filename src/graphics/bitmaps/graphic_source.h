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

/// Tells a gauge which graphic to show: none, always the same, or one that a channel's value selects. The
/// setup's models own the sources, one for each item; a source dies with its item, and undo brings a new one.
class GraphicSource : public quor::GuardedObject {
  public:
    /// The file's name without its folder, or the selector's name.
    virtual quor::String name() const = 0;
    /// The file's whole path, or the selector's name.
    virtual quor::String displayName() const { return name(); }
    /// What lists show.
    virtual quor::String text(quor::ValueRole role) const;
    /// The graphic's item or the selector's channel; null for no graphic.
    virtual quor::RCPtr<SetupItem> item() const = 0;

    /// Makes this the source of a gauge, as a part of the caller's undo step.
    virtual void assignTo(SetupItem& gauge) const = 0;

    virtual quor::GuardedPtr<Graphic> graphicForValue(double value) const;
    /// Its entries: each has a graphic, and the channel's value that selects it.
    virtual int count() const = 0;
    virtual quor::GuardedPtr<Graphic> graphicAt(int index) const = 0;
    virtual double valueAt(int index) const;

    virtual bool isInput() const { return false; }
    /// Null for what is no selector.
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

/// "No graphic": one object for the whole program.
quor::GuardedPtr<GraphicSource> nullGraphicSource();
/// These two answer an empty pointer for an item of another kind, and for a removed one.
quor::GuardedPtr<GraphicSource> graphicSourceForGraphic(const quor::RCPtr<SetupItem>& graphic);
quor::GuardedPtr<GraphicSource> graphicSourceForChannel(const quor::RCPtr<SetupItem>& channel);
/// What was assigned to a gauge. Never an empty pointer.
quor::GuardedPtr<GraphicSource> graphicSourceForGauge(const quor::RCPtr<SetupItem>& gauge);
/// The graphic of an item of TID_BITMAP; empty for any other.
quor::GuardedPtr<Graphic> graphicOfItem(const quor::RCPtr<SetupItem>& item);
