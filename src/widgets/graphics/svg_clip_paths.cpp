/*
 * Parses an SVG text into a tree, maps ids to elements, and adds the path outlines below each
 * suitable clip path to the renderer under an index of its own. The map is filled before the first
 * outline is built, so a reference may point to an element further down in the text. It holds
 * plain pointers into the tree, which must therefore outlive the map and the builders.
 */
#include "widgets/graphics/svg_clip_paths.h"

#include "framework/serial/xml/dom.h"
#include "widgets/graphics/svg_path_renderer.h"
#include "widgets/graphics/svg_values.h"

namespace agg::svg {

namespace {

using ElementsById = std::map<std::string, const quor::DomElement*, std::less<>>;

// If an id occurs twice, the last element in document order wins.
void collect(const quor::DomComposite& parent, ElementsById& elements) {
    for (const auto& child : parent.children()) {
        const quor::DomElement* element = child->asElement();
        if (!element) continue;
        if (const auto id = element->attribute("id")) elements.insert_or_assign(std::string(*id), element);
        collect(*element, elements);
    }
}

class outline_builder {
  public:
    outline_builder(path_renderer& target, int index, const ElementsById& elements)
        : target(target), index(index), elements(elements) {}

    // The element's own transform is the left factor, so it acts on the points first and the outer
    // transforms follow. Depth 32 is still read, depth 33 is not.
    void add(const quor::DomElement& element, const trans_affine& outer, int depth) {
        if (depth > deepest || ++visited > most_elements) return;
        const trans_affine matrix = parse_transform(element.attribute("transform").value_or("")) * outer;
        if (element.name() == "path") {
            target.add_clip_path(index, element.attribute("d").value_or(""), matrix);
        } else if (element.name() == "use") {
            add_used(element, matrix, depth);
        } else {
            for (const auto& child : element.children())
                if (const quor::DomElement* inner = child->asElement()) add(*inner, matrix, depth + 1);
        }
    }

  private:
    void add_used(const quor::DomElement& use, const trans_affine& matrix, int depth) {
        const auto reference = use.attribute("href") ? use.attribute("href") : use.attribute("xlink:href");
        if (!reference || !reference->starts_with('#')) return;
        const auto found = elements.find(reference->substr(1));
        if (found == elements.end()) return;
        // The offset acts before the transform of the reference: with x = 10 and a scale of 2, the
        // point 0 lands on 20.
        const trans_affine_translation place(parse_number(use.attribute("x").value_or("")),
                                             parse_number(use.attribute("y").value_or("")));
        add(*found->second, place * matrix, depth + 1);
    }

    // These limits stop references that go in circles or multiply.
    static constexpr int deepest = 32;
    static constexpr int most_elements = 10000;

    path_renderer& target;
    const int index;
    const ElementsById& elements;
    // Counts across a whole clip path, as add_clip_paths makes a new builder for each one.
    int visited = 0;
};

} // namespace

std::map<std::string, int, std::less<>> add_clip_paths(path_renderer& target, std::string_view utf8) {
    std::map<std::string, int, std::less<>> indices;
    quor::Dom document;
    if (!document.parse(utf8)) return indices;
    ElementsById elements;
    collect(document.root(), elements);
    for (const auto& [id, element] : elements) {
        // Without clipPathUnits the optional is empty and compares as unequal, so the clip path is
        // kept.
        if (element->name() != "clipPath" || element->attribute("clipPathUnits") == "objectBoundingBox")
            continue;
        const int index = target.new_clip_path();
        indices[id] = index;
        outline_builder(target, index, elements).add(*element, {}, 0);
    }
    return indices;
}

} // namespace agg::svg
