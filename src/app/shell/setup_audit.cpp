/*
 * Describes as a text diagram how inputs, outputs, groups and gauges of a setup are connected, and
 * puts it into an HTML page that draws it. `AuditWriter` starts from the outputs: each writes its
 * node, its groups and its arrows, and the inputs and gauges met on the way are remembered. Their
 * nodes follow at the end, once each. An item gets its identifier when it is first mentioned, so
 * an arrow can precede the nodes that it joins. If the drawing library can't be loaded, the page's
 * script lists the arrows as text.
 */
#include "app/shell/setup_audit.h"

#include <unordered_map>
#include <unordered_set>

#include "framework/base/paths.h"
#include "framework/services/known_folders.h"
#include "setup/channels/channel_units.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"

namespace {

/// `integrity` is the digest of this version of the library that draws the diagram. Without `maxEdges`, the
/// library would refuse more than 500 edges.
constexpr std::string_view auditPageHead = R"html(<!DOCTYPE html>
<html>
<head>
<meta charset="utf-8">
<script>function drawAsText() {
    document.addEventListener("DOMContentLoaded", () => {
        const graph = document.querySelector("pre"), names = {}, arrows = new Set();
        const lines = graph.textContent.split("\n");
        for (const line of lines) {
            const [, node, text] = line.match(/^(_\w+)[^"]*"(.*)"/) ?? [];
            if (node) names[node] = text.replace(/#(\d+);/g, (_, code) => String.fromCharCode(code));
        }
        for (const line of lines) {
            const [, from, to] = line.match(/^(_\w+) --> (_\w+)/) ?? [];
            if (from) arrows.add(names[from] + " \u2192 " + names[to]);
        }
        graph.textContent = "The diagram needs a connection to the internet. These are its arrows:\n\n" +
            [...arrows].join("\n");
    });
}</script>
<script onerror="drawAsText()" src="https://cdn.jsdelivr.net/npm/mermaid@11.4.1/dist/mermaid.min.js"
    integrity="sha384-rbtjAdnIQE/aQJGEgXrVUlMibdfTSa4PQju4HDhN3sR2PmaKFzhEafuePsl9H/9I"
    crossorigin="anonymous"></script>
<script>window.mermaid?.initialize({
    startOnLoad:true,
    maxTextSize:100000000,
    maxEdges:1000000,
});</script>
</head>
<body>
<pre class="mermaid">
)html";

/// Returns the item's text. Codes such as "#34;" replace the characters that have a meaning in the diagram or
/// in HTML.
std::string diagramText(const SetupItem& item, uint16_t vid) {
    constexpr std::string_view special = "\"#$%&*:;<>[\\]`{|}~";
    std::string text;
    for (const char letter : item.getUtf8String(vid)) {
        // Without the cast, bytes of 128 and above would be negative where char is signed, and
        // would be taken for control characters. As it is, UTF-8 sequences pass unchanged.
        const auto code = static_cast<unsigned char>(letter);
        // The diagram reads the word "direction" as a keyword even within quotes.
        const bool endsKeyword = letter == ' ' && text.ends_with("direction");
        // A quote becomes "#34;" and a line break "#10;", so a label stays on one line and within
        // its quotes. The space in "direction LR" becomes "#32;", which separates the keyword from
        // what follows.
        if (code < ' ' || endsKeyword || special.find(letter) != special.npos) {
            text += '#' + std::to_string(code) + ';';
        } else {
            text += letter;
        }
    }
    return text;
}

// Gives "Boost [kPa]", or just the name for an item without units. The brackets are added after
// the replacement and so remain as they are; the quotes that `addNode` sets keep them from ending
// the node.
std::string diagramLabel(const SetupItem& item) {
    const std::string units = getNamedUnits(item).isEmpty() ? "" : diagramText(item, VID_UNITS);
    return diagramText(item, VID_NAME) + (units.empty() ? "" : " [" + units + "]");
}

// Prefers the number stored in the page and falls back on the page's position in its group. A
// gauge that isn't below a page gives -1, which then appears in its label.
int screenNumber(SetupItem& gauge) {
    const quor::RCPtr<SetupItem> page = gauge.findAncestorOfTid(TID_SCREEN_PAGES);
    if (!page) return -1;
    const std::optional<uint16_t> number = page->getValueTP<uint16_t>(VID_IDNUM);
    return number ? *number : page->indexInGroup();
}

// Visits matching items at any depth, parents before their children, and goes on below a match as
// well. `item` itself isn't visited.
void forEachBelow(const SetupItem& item, uint16_t tid, const std::function<void(SetupItem&)>& visit) {
    for (uint32_t at = 0; at < item.groupCount(); ++at) {
        for (const quor::RCPtr<SetupItem>& child : item.groupAt(at)->items()) {
            if (child->getTid() == tid) visit(*child);
            forEachBelow(*child, tid, visit);
        }
    }
}

// Serves for a single diagram, since `write` moves the text out and the identifiers and remembered
// items stay behind.
class AuditWriter {
  public:
    std::string write(const Setup& setup) {
        forEachBelow(*setup.getRoot(), TID_OUTPUT, [this](SetupItem& output) { addOutput(output); });
        for (const SetupItem* const input : inputs.inOrder) addNode(*input, "[", diagramLabel(*input), "]");
        for (SetupItem* const gauge : gauges.inOrder) {
            const std::string screen = std::to_string(screenNumber(*gauge));
            addNode(*gauge, "{{", "Gauge: " + diagramText(*gauge, VID_NAME) + " - screen " + screen, "}}");
        }
        return std::move(graph);
    }

  private:
    // Keeps items in the order in which they were first added; the set only sorts out repetitions.
    // The pointers own nothing, so the setup has to outlive the writer.
    struct Remembered {
        std::vector<SetupItem*> inOrder;
        std::unordered_set<SetupItem*> known;

        void add(SetupItem& item) {
            if (known.insert(&item).second) inOrder.push_back(&item);
        }
    };

    void addOutput(SetupItem& output) {
        const std::string label = diagramLabel(output);
        addNode(output, "(", label, ")");
        addInputs(output);
        int number = 0;
        // Groups are numbered from 0 across all levels, as in "Boost [kPa]:Group.0" and "Boost
        // [kPa]:Group.1". Even a nested group gets its arrow straight from the output.
        forEachBelow(output, TID_GROUP, [&](SetupItem& group) {
            addNode(group, "[", label + ":Group." + std::to_string(number++), "]");
            addEdge(output, group);
            addInputs(group);
        });
        if (const quor::RCPtr<SetupItem> destination = output.getReference(RID_SENSOR)) {
            // A type without a name gives an empty string, and then the label is the destination's
            // name alone.
            const std::string type(idName(IdFamily::TID, destination->getTid()));
            addNode(*destination, "[/",
                    (type.empty() ? "" : type + ": ") + diagramText(*destination, VID_NAME), "/]");
            addEdge(output, *destination);
        }
        for (const quor::RCPtr<SetupItem>& reference : output.getReferrers()) {
            const quor::RCPtr<SetupItem> user = reference->getParent();
            // A referrer is only the reference; its parent is the item that uses the output. Users
            // other than gauges are left out here.
            if (!user || user->getTid() != TID_GAUGE) continue;
            addEdge(output, *user);
            gauges.add(*user);
        }
    }

    void addInputs(const SetupItem& item) {
        for (const uint16_t number : getReferenceNumbers(item)) {
            const quor::RCPtr<SetupItem> input = item.getReference(number);
            if (!input) continue;
            // The arrow follows the data, from the input to the item that reads it.
            addEdge(*input, item);
            // An output that serves as an input has its node written by `addOutput`, so
            // remembering it would write a second one.
            if (input->getTid() != TID_OUTPUT) inputs.add(*input);
        }
    }

    /// Adds a node. The diagram accepts no empty label, so a space replaces it.
    void addNode(const SetupItem& item, const char* open, const std::string& label, const char* close) {
        graph += idOf(item) + open + '"' + (label.empty() ? " " : label) + '"' + close + '\n';
    }

    // Writes a line such as "_2 --> _1". The page's script looks for this form when it lists the
    // arrows as text, so the two have to change together.
    void addEdge(const SetupItem& from, const SetupItem& to) {
        graph += idOf(from);
        graph += " --> " + idOf(to) + '\n';
    }

    const std::string& idOf(const SetupItem& item) {
        // Inserts an empty entry for a new item, so the size already counts it: the first item
        // becomes "_1", the tenth "_A" and the sixteenth "_10". Later calls find the same text
        // again. The page's script relies on the leading underscore.
        std::string& id = ids[&item];
        if (id.empty()) id = wxString::Format(wxS("_%zX"), ids.size()).utf8_string();
        return id;
    }

    std::string graph = "graph LR;\n";
    std::unordered_map<const SetupItem*, std::string> ids;
    Remembered inputs;
    Remembered gauges;
};

} // namespace

std::string auditGraph(const Setup& setup) {
    return AuditWriter().write(setup);
}

std::string auditPage(const Setup& setup) {
    // The head ends within an open `pre` element, so the graph has to come directly after it.
    return std::string(auditPageHead) + auditGraph(setup);
}

quor::String auditPagePath(const Setup& setup) {
    // "Race.abc" leads to "Race.htm", and a setup that has no file yet to "audit.htm".
    const quor::String stem = setup.getFilePath().empty() ? "audit" : quor::fileStem(setup.getFilePath());
    return quor::appendPath(quor::getDocumentsPath("Audit"), stem + quor::String(".htm"));
}
