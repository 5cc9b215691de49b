#include "graphics/bitmaps/graphic_source.h"

#include "graphics/bitmaps/graphic.h"
#include "graphics/bitmaps/graphic_input_model.h"
#include "graphics/bitmaps/graphic_source_input.h"
#include "setup/model/setup.h"
#include "setup/store/ids.h"

using quor::GuardedPtr;
using quor::RCPtr;
using quor::String;

namespace {

class GraphicSourceNull final : public GraphicSource {
  public:
    String name() const override { return {}; }
    RCPtr<SetupItem> item() const override { return nullptr; }
    void assignTo(SetupItem& gauge) const override {
        gauge.removeReference(RID_GRAPHIC);
        gauge.removeReference(RID_INPUT);
    }
    int count() const override { return 0; }
    GuardedPtr<Graphic> graphicAt(int) const override { return nullptr; }
};

template <class Model>
GuardedPtr<GraphicSource> sourceInModel(const RCPtr<SetupItem>& item, uint16_t tid) {
    if (!item || !item->isValid() || item->getTid() != tid) return nullptr;
    const std::shared_ptr<Model> model = item->getSetup().findPart<Model>();
    return model ? model->sourceForItem(item) : nullptr;
}

} // namespace

String GraphicSource::text(quor::ValueRole) const {
    return name();
}

GuardedPtr<Graphic> GraphicSource::graphicForValue(double) const {
    return graphicAt(0);
}

double GraphicSource::valueAt(int) const {
    return 0;
}

GuardedPtr<GraphicSourceInput> GraphicSource::asInput() {
    return dynamic_cast<GraphicSourceInput*>(this);
}

GraphicSourceFile::GraphicSourceFile(std::unique_ptr<Graphic> graphic) : graphic(std::move(graphic)) {}

GraphicSourceFile::~GraphicSourceFile() = default;

String GraphicSourceFile::name() const {
    return graphic->name();
}

String GraphicSourceFile::displayName() const {
    return graphic->filePath().path();
}

String GraphicSourceFile::text(quor::ValueRole role) const {
    switch (role) {
        case quor::ValueRole::Text:
            return name();
        case quor::ValueRole::SecondText:
            return graphic->filePath().displayText();
        case quor::ValueRole::Name:
            return displayName();
        default:
            return {};
    }
}

RCPtr<SetupItem> GraphicSourceFile::item() const {
    return graphic->item();
}

void GraphicSourceFile::assignTo(SetupItem& gauge) const {
    gauge.removeReference(RID_INPUT);
    graphic->referFrom(gauge, RID_GRAPHIC);
}

GuardedPtr<Graphic> GraphicSourceFile::graphicAt(int) const {
    return graphic.get();
}

GuardedPtr<GraphicSource> nullGraphicSource() {
    static GraphicSourceNull none;
    return &none;
}

GuardedPtr<GraphicSource> graphicSourceForGraphic(const RCPtr<SetupItem>& graphic) {
    return sourceInModel<GraphicModel>(graphic, TID_BITMAP);
}

GuardedPtr<GraphicSource> graphicSourceForChannel(const RCPtr<SetupItem>& channel) {
    return sourceInModel<GraphicInputModel>(channel, TID_OUTPUT);
}

GuardedPtr<GraphicSource> graphicSourceForGauge(const RCPtr<SetupItem>& gauge) {
    if (!gauge) return nullGraphicSource();
    GuardedPtr<GraphicSource> source = graphicSourceForGraphic(gauge->getReference(RID_GRAPHIC));
    if (!source) source = graphicSourceForChannel(gauge->getReference(RID_INPUT));
    return source ? source : nullGraphicSource();
}

GuardedPtr<Graphic> graphicOfItem(const RCPtr<SetupItem>& item) {
    const GuardedPtr<GraphicSource> source = graphicSourceForGraphic(item);
    return source ? source->graphicAt(0) : nullptr;
}
