#pragma once

#include <map>
#include <memory>

#include "framework/base/signal.h"
#include "framework/base/string.h"

struct QtrChannelValues {
    bool beacon = false;
    std::map<quor::String, double> channels; ///< the values by the channels' names
};

/// Receives the values at the cursor of the data-analysis program, in texts such as
/// {"bcn": false, "cd": [{"n": "RPM", "v": 3500}]}. Belongs to the UI thread.
class QtrTelemetry final : public quor::GuardedObject {
  public:
    static constexpr const char* pipeName = "QuorTRChannelDataServer";

    QtrTelemetry();
    ~QtrTelemetry() override;

    /// Emitted with all values received so far. Slots must not call `disconnect`.
    const quor::Signal<const QtrChannelValues&> valuesChanged;

    /// Connects to the program. If that fails, tells the user why and returns false.
    bool connect();
    void disconnect();
    /// Becomes false if the other program closes the connection, or sends a wrong message.
    bool isConnected() const;

  private:
    class Client;

    void takeValues(const std::string& json);

    QtrChannelValues values;
    std::unique_ptr<Client> client;
};
