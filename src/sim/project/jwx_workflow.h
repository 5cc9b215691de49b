#pragma once

#include <cstdint>

/// What one run of the build tool does: a single command, or steps of the pipeline joined by `|`.
enum class JwxWorkflow : uint32_t {
    None = 0,

    Matlab = 1,
    Compile = 2,
    Embed = 4,
    Deploy = 8,
    Build = 32, ///< incremental, in the place of the first two

    Doctor = 16,
    Configure = 17,
    ConfigureFresh = 18,
    Ipc = 19,
    Codegen = 20,
    Stage = 21,
    Clean = 22
};

constexpr JwxWorkflow operator|(JwxWorkflow left, JwxWorkflow right) {
    return JwxWorkflow(uint32_t(left) | uint32_t(right));
}

/// The tool's first argument; null for steps that it can't run together.
const char* commandWord(JwxWorkflow workflow);
bool producesPackage(JwxWorkflow workflow);
/// Whether it programs a display, whose serial number it needs.
bool isDeploying(JwxWorkflow workflow);

/// The steps that the user has chosen for a build. Some bring others with them.
class JwxPipeline {
  public:
    bool has(JwxWorkflow step) const { return steps & uint32_t(step); }
    /// Whether the step follows from the others, and can't be chosen.
    bool isForced(JwxWorkflow step) const;
    /// An incremental build includes generation and compilation. Without it they are again as they were.
    void set(JwxWorkflow step, bool isOn);
    JwxWorkflow workflow() const;

  private:
    static constexpr auto fullBuild = uint32_t(JwxWorkflow::Matlab | JwxWorkflow::Compile);

    uint32_t steps = fullBuild | uint32_t(JwxWorkflow::Build | JwxWorkflow::Embed | JwxWorkflow::Deploy);
    uint32_t remembered = fullBuild;
};
