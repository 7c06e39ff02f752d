#pragma once

#include "foundation/EkList.h"
#include "gui/EkStyle.h"

#include <array>
#include <memory>

class EkResourceSet;
class EkStream;
class EkXMLItem;
struct CaptionTexture;
struct StyleData;
struct WindowTexture;

// Where a style finds its definitions.
struct StyleSources {
    const EkResourceSet* bundle = nullptr; // the built-in definition is its "ekstyle"
    EkString fileBeside;                   // or this file, where the bundle has none
    EkStringList folders;                  // of definitions to choose from; the first that exists counts
};

// The look of all windows: colours, fonts, pictures and sizes come from one definition, and every control is
// painted from textures that it describes. A definition is the manifest of a resource set.
//
// Users choose a definition by its name, tint it with four main colours and scale it: the configuration.
class EkTexturedStyle final : public EkStyle {
  public:
    // As the user has left it. Without that file it has the maker's colours, and damaged definitions count as
    // missing ones, down to the built-in one.
    explicit EkTexturedStyle(StyleSources sources, const EkString& configurationFile = {});
    ~EkTexturedStyle() override;

    static constexpr char16_t defaultName[] = u"Default";
    static constexpr double smallestScale = 0.8, largestScale = 2;

    // A definition and what was read from it. It is filled aside and swapped in when complete, so nobody
    // keeps a pointer into it beyond a paint.
    struct Look {
        EkString name;
        std::shared_ptr<EkResourceSet> definition;
        std::shared_ptr<StyleData> data;
    };
    const Look& GetLook() const { return look; }
    void SetLook(Look kept) { look = std::move(kept); }

    // Each of these replaces the whole look, or throws and leaves it. EkWindows::RefreshWindows then shows
    // it.
    void LoadConfiguration(const EkXMLItem& configuration);
    void LoadResources(EkStream& definition); // with the present colours and sizes
    void SetMainColors(const std::array<EkColor, 4>& colors);

    void StoreConfiguration(EkXMLItem& configuration) const;
    void SaveResources(EkStream& stream) const;
    std::array<EkColor, 4> GetMainColors() const;
    double GetScaleX() const;
    double GetScaleY() const;
    const EkString& GetName() const;
    EkString GetFolder() const; // of definitions, may be missing

    const EkBitmap* GetIcon(EkStdIcon icon, const EkControl*, uint8_t) override;
    const EkBitmap* GetBitmap(EkStdBitmap bitmap, const EkControl*, uint8_t) override;
    const EkCursor* GetCursor(EkStdCursor cursor, const EkControl*, uint8_t) override;
    EkFont& GetFont(EkStdFont font, const EkControl*, uint8_t) override;
    EkColor GetStateColor(EkStdColor color, const EkControl* control, uint8_t state) override;
    uint8_t GetStateAlpha(uint8_t state) override;
    int GetStdSize(EkStdSize size) override;
    uint8_t GetTextShadowAlpha(const EkControl& control) override;
    int ScaleX(int value) override;
    int ScaleY(int value) override;

    int AddBorders(const EkControl& control, bool vertical, int length) override;
    int RemoveBorders(const EkControl& control, bool vertical, int length) override;
    EkPoint ComputeControlSize(const EkControl& control, EkPoint content) override;
    EkPoint GetMinimalControlSize(const EkControl& control) override;
    EkPoint GetDefaultControlSize(const EkControl& control) override;
    EkPoint GetCaptionArea(const EkControl& control) override;
    void ComputeClientRect(const EkControl& control, EkRect& area, EkRect& client) override;
    bool HitTestControl(const EkControl& control, EkPoint point) override;
    bool HitTestCaption(const EkControl& control, EkPoint point) override;
    void OffsetPressedContent(const EkControl& control, EkRect& area) override;

    void PrepareControl(EkControl& control) override;
    void ReleaseControl(EkControl& control) override;

    void PaintControl(EkControl& control, EkDrawer& drawer) override;
    double GetTrackerValueAt(const EkControl& tracker, int x) override;
    EkRect GetTrackerValueButtonRect(const EkControl& tracker) override;
    ScrollBarSizes GetScrollBarSizes(const EkControl& scrollBar) override;
    void PaintCheckBox(EkDrawer& drawer, EkCheckBoxState state, const EkRect& area) override;
    void PaintItemBackground(const EkControl& control, EkDrawer& drawer, const EkRect& area, bool selected,
                             bool current) override;
    void PaintTreeExpander(const EkControl& tree, EkDrawer& drawer, const EkRect& area,
                           bool expanded) override;
    void PaintTreeLine(const EkControl& tree, EkDrawer& drawer, EkPoint from, EkPoint to) override;
    void PaintTab(const EkControl& tabs, EkDrawer& drawer, const EkRect& area, bool selected) override;
    void PaintMenuBarItem(const EkControl& bar, EkDrawer& drawer, const EkRect& area, bool selected) override;
    void PaintSplitterBar(const EkControl& splitter, EkDrawer& drawer, const EkRect& area, bool upright,
                          bool pressed) override;

  private:
    static Look MakeLook(EkString name, std::unique_ptr<EkResourceSet> definition,
                         const EkXMLItem& configuration);
    Look OpenLook(const EkXMLItem& configuration, bool passesDamage) const;
    std::unique_ptr<EkResourceSet> OpenBuiltIn() const;

    EkPoint GetBorder(const EkControl& control) const;
    const WindowTexture* FindWindowTexture(EkControlType type) const;
    const CaptionTexture* FindCaption(const EkControl& control) const;
    int GetCaptionHeight(const EkControl& control, bool withTopBorder) const;
    float GetAlphaFactor(uint8_t state) const;

    void PaintWindow(EkControl& control, EkDrawer& drawer, const WindowTexture& window, const EkRect& area);
    void PaintCaptionText(EkControl& control, EkDrawer& drawer, const CaptionTexture& caption);
    void PaintCheck(const EkControl& control, EkDrawer& drawer, const EkRect& area);
    void PaintDial(const EkControl& control, EkDrawer& drawer, const EkRect& area);
    void PaintBar(const EkControl& control, EkDrawer& drawer, EkRect area);

    const StyleSources sources;
    Look look;
};
