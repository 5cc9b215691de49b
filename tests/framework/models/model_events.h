/*
 * Turns the signals of a model into short texts, so that a test can compare them, in their order,
 * with a list of strings. The constructor connects to the model, so whatever was announced before
 * isn't recorded. Each text is made while the signal is being sent and doesn't change with the
 * model later. take() hands out the list and empties it, which separates one step of a test from
 * the next.
 */
#pragma once

#include <string>
#include <vector>

#include "framework/models/model.h"

/// Records what a model announces: "inserted 2.0: 3-4" for rows 3 to 4 below row 0 of row 2, "changed 1/0"
/// for row 1 in column 0.
class ModelEvents : public quor::GuardedObject {
  public:
    explicit ModelEvents(quor::Model& model) : model(model) {
        model.rowsInserted.connect(this, &ModelEvents::onInserted);
        model.rowsRemoved.connect(this, &ModelEvents::onRemoved);
        model.layoutAboutToChange.connect(this, [this] { events.push_back("rebuild"); });
        model.layoutChanged.connect(this, [this] { events.push_back("rebuilt"); });
        model.changed.connect(this, &ModelEvents::onChanged);
    }

    /// Returns all events since the last call.
    std::vector<std::string> take() { return std::exchange(events, {}); }

  private:
    // Climbs to the top row first and adds its own row last. A null index gives no text, so
    // changes to top rows read "inserted : 0-0".
    std::string path(const quor::ModelIndex& index) const {
        if (index.isNull()) return "";
        const std::string above = path(model.parent(index));
        return (above.empty() ? above : above + ".") + std::to_string(index.row());
    }
    void write(const char* event, const quor::ModelIndex& parent, int first, int last) {
        const std::string rows = std::to_string(first) + "-" + std::to_string(last);
        events.push_back(event + (" " + path(parent)) + ": " + rows);
    }
    void onInserted(const quor::ModelIndex& parent, int first, int last) {
        write("inserted", parent, first, last);
    }
    void onRemoved(const quor::ModelIndex& parent, int first, int last) {
        write("removed", parent, first, last);
    }
    // A selection that yields no indexes leaves the bare word "changed".
    void onChanged(const quor::ModelSelection& selection) {
        std::string cells;
        for (const quor::ModelIndex& index : selection) {
            cells += " " + path(index) + "/" + std::to_string(index.column());
        }
        events.push_back("changed" + cells);
    }

    // Not owned. It is asked for parents while an event is written, so it must be alive then.
    quor::Model& model;
    std::vector<std::string> events;
};
