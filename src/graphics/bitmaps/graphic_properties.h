#pragma once

#include <memory>

#include "graphics/bitmaps/graphic.h"
#include "graphics/bitmaps/graphic_source.h"
#include "widgets/properties/typed_property.h"

// Both policies show the short name of a graphic, but store the whole path of its file. They read either
// text. An unknown name stands for no graphic.

/// For properties that hold a graphic of a setup. An empty pointer stands for no graphic.
class GraphicPropertyPolicy : public quor::PropertyPolicy {
  public:
    using Value = quor::GuardedPtr<Graphic>;

    explicit GraphicPropertyPolicy(Setup& setup);

    quor::String toText(const Value& graphic) const { return graphic ? graphic->name() : quor::String(); }
    std::optional<Value> fromText(const quor::String& name) const;
    bool isDefault(const Value& graphic) const { return !graphic; }
    void serialize(quor::TypedProperty<Value>& property, quor::Archive& archive) const;
    wxWindow* createEditor(quor::TypedProperty<Value>& property, const quor::PropertyEditorContext& context,
                           long style) const;

  private:
    std::weak_ptr<Setup> setup;
};

/// For properties that hold a graphic or a selector of a setup. Setters get `nullGraphicSource` instead of an
/// empty pointer.
class GraphicSourcePropertyPolicy : public quor::PropertyPolicy {
  public:
    using Value = quor::GuardedPtr<GraphicSource>;

    explicit GraphicSourcePropertyPolicy(Setup& setup);

    quor::String toText(const Value& source) const { return source ? source->name() : quor::String(); }
    std::optional<Value> fromText(const quor::String& name) const;
    bool isDefault(const Value& source) const { return !source || source == nullGraphicSource(); }
    void serialize(quor::TypedProperty<Value>& property, quor::Archive& archive) const;
    wxWindow* createEditor(quor::TypedProperty<Value>& property, const quor::PropertyEditorContext& context,
                           long style) const;

  private:
    std::weak_ptr<Setup> setup;
};

extern template class quor::Property2<GraphicPropertyPolicy::Value, GraphicPropertyPolicy>;
extern template class quor::Property2<GraphicSourcePropertyPolicy::Value, GraphicSourcePropertyPolicy>;
