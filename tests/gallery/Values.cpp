#include "GalleryPage.h"

static const GalleryPage sliders("sliders", R"(
<window>
 <grid columns="2">
  <static text="Slider"/><tracker><value type="percents" default="0.4"/></tracker>
  <static text="Disabled"/><tracker enabled="0"><value type="percents" default="0.4"/></tracker>
  <static text="Interval"/><tracker><value type="percents" default="0.2"/><maxvalue type="percents" default="0.7"/></tracker>
 </grid>
</window>)");

static const GalleryPage scrollBars("scrollbars", R"(
<window>
 <top><scrollbar vertical="0" position="20" pagesize="30" minclientsizex="200"/></top>
 <top><scrollbar vertical="0" position="20" pagesize="30" enabled="0"/></top>
 <left><scrollbar position="50" minclientsizey="120"/></left>
</window>)");
