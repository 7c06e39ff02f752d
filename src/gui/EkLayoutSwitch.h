#pragma once

#include "gui/EkLayout.h"

// Pages in the same place, of which one is visible.
class EkLayoutSwitch : public EkLayout {
  public:
    explicit EkLayoutSwitch(EkControl* owner) : EkLayout(owner) {}

    // Null hides all pages.
    void ShowOnly(EkControl* page, bool refresh = true);

    EkRect Arrange(EkControl& owner, const EkRect& area) override;
    void Measure(EkControl& owner, Needs& needs, SizeComputer sizeOf) override;
    int GetPlasticFlags() override;
};

// Keeps the edges of the area free.
class EkLayoutOccupyBorder : public EkLayout {
  public:
    explicit EkLayoutOccupyBorder(EkControl* owner, EkPoint near = {}, EkPoint far = {})
        : EkLayout(owner), near(near), far(far) {}

    void LoadFromXML(const EkXMLItem& element) override;
    void AddControl(EkControl&) override; // throws
    EkRect Arrange(EkControl& owner, const EkRect& area) override;
    void Measure(EkControl& owner, Needs& needs, SizeComputer sizeOf) override;

  private:
    EkPoint near, far;
};
