#include "GalleryPage.h"

static const GalleryPage buttons("buttons", R"(
<window>
 <grid columns="3">
  <button text="Normal"/><button text="Switched" switchable="1" switched="1"/><button text="Off" enabled="0"/>
  <button text="Flat" showbackground="0"/>
  <button text="Flat, on" showbackground="0" switchable="1" switched="1"/>
  <button text="Flat, off" showbackground="0" enabled="0"/>
  <button text="Icon" icon="save"/><repeaterbutton text="Repeats"/><button icon="add"/>
 </grid>
</window>)");
