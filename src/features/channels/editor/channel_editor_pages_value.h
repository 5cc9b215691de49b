/*
 * Declares pages that plug into ChannelEditorPage by overriding refresh(), which loads the
 * channel's setting into the page's field. Pages with a field keep it as a constant pointer that
 * the constructor sets once.
 */
#pragma once

#include "features/channels/channel_editor_page.h"
#include "features/channels/page_controls.h"
#include "widgets/inputs/integer_edit.h"

// The pages of conversions that have one setting, or none.

class ChannelEditorPageDifferential final : public ChannelEditorPage {
  public:
    explicit ChannelEditorPageDifferential(wxWindow* parent);

  private:
    void refresh() override;

    // Must stay declared before window: members are initialised in this order, and window is
    // created through controls.
    PageControls controls{this, "ChannelEditorPageDifferential"};
    qwx::DoubleEdit* const window;
};

class ChannelEditorPageEcuText final : public ChannelEditorPage {
  public:
    explicit ChannelEditorPageEcuText(wxWindow* parent);
    // Restricts the input to channels with the Can flag.
    ChannelFilterWord inputChannelFilter() const override { return ChannelFlag::Can; }

  private:
    void refresh() override;

    PageControls controls{this, "ChannelEditorPageEcuText"};
    qwx::UIntEdit* const length;
};

class ChannelEditorPageBitmask final : public ChannelEditorPage {
  public:
    explicit ChannelEditorPageBitmask(wxWindow* parent);

  private:
    void refresh() override;

    PageControls controls{this, "ChannelEditorPageBitmask"};
    qwx::UIntEdit* const mask;
};

class ChannelEditorPageIntegrator final : public ChannelEditorPage {
  public:
    explicit ChannelEditorPageIntegrator(wxWindow* parent);

  private:
    void refresh() override {}
};
