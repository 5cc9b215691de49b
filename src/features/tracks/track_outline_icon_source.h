#pragma once

#include <tuple>

#include "features/tracks/track_outline.h"
#include "widgets/graphics/icon_sources.h"

/// A picture of a track from above, with the north at the top, and arrows where cars cross its lines. A track
/// without an outline gets a text instead.
class TrackOutlineIconSource final : public qwx::IconSource {
  public:
    static constexpr int side = 64; ///< at 100 percent

    explicit TrackOutlineIconSource(TrackPtr track) : track(std::move(track)) {}

    wxBitmap bitmap(int percent) const override;
    wxBitmap scaledInside(wxSize pixels) const override;

  private:
    bool hasSameContent(const qwx::IconSource& other) const override;

    const TrackPtr track;
    mutable qwx::LastBitmap<std::tuple<int, quor::ColourRgba, quor::ColourRgba>> last;
};
