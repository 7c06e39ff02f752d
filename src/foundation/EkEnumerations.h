/*
 * Declares the enumerations and links each to its words by overloading: the type of the argument
 * picks NamesOf, which returns the table from EkEnumerations.cpp. GetEnumName goes from value to
 * word and ParseEnum from word to value through that table. The two aren't full inverses, since
 * some tables read back only their first names. The enumerations have a fixed int32_t underneath,
 * so a position in a table can be cast to a value even where no enumerator has it.
 */
#pragma once

#include "foundation/EkEnumNameTable.h"

#include <cstdint>

// The enumerations that files, definitions and the screen write as words. Values and words are fixed:
// stored settings hold the words, and the order gives the values. `NamesOf` has the words of each.

// clang-format off

// Links between controllers and parameters.

enum class EkRangeMode : int32_t { UpAndDown, FullRange, UpOnly, DownOnly, Interval };
enum class EkNoteControllerMode : int32_t {
    Linear, Logarithmic, OnOff, OnOffAllOctaves, Switch, SwitchAllOctaves
};
enum class EkMultiParameterMode : int32_t { Normal, Switch, Trigger, Banks };
// Only the first two can be chosen.
enum class EkMultiParameterValueMode : int32_t {
    Percents, ByFirstParameter, Normal, Envelope, MIDIEnvelope, Random, Pitch
};

// Settings of the plug-in and its engines.

enum class EkLimiterMode : int32_t { Manual, AutomaticOutput, AutomaticThreshold };
// Fast, value 3, is what an empty or unknown word gives, so its position is bound to a number in
// the table as well.
enum class EkAttackReleaseMode : int32_t {
    Slowest, Slow, Medium, Fast, Fastest, Extreme, Custom, CustomLogarithmic
};
// On screen and in settings Mid is written "Mono" and Side "Stereo"; the enumerators don't show
// this.
enum class EkChannelMode : int32_t {
    LeftRight, Left, Right, Mid, Side, MidSide, LeftRightNegative, Surround
};
enum class EkEditorMode : int32_t { Sliders, Knobs, Buttons };

// Signal processing.

// The slopes in dB per octave. Only these first six can be chosen.
enum class EkCrossoverType : int32_t {
    Slope12, Slope24, Slope48, Slope72, Slope96, Slope120, Soft1, Soft2, Soft3, Soft4, Clip1, Clip2, Clip3,
    Disabled
};
// "6" are of first order. Settings store the names of the first nine.
enum class EkFilterType : int32_t {
    Peak, LowShelf, HighShelf, LowPass, HighPass, LowPass6, HighPass6, BandPass, Notch, AllPass, AllPass6
};
// In dB per octave.
enum class EkLowPassSlope : int32_t { LP6, LP12, LP24, LP36, LP48, LP60, LP72, LP84, LP96, LP108, LP120 };
// Has to keep the order of EkLowPassSlope if equal values are to mean equal slopes.
enum class EkHighPassSlope : int32_t { HP6, HP12, HP24, HP36, HP48, HP60, HP72, HP84, HP96, HP108, HP120 };
enum class EkEnvelopePointType : int32_t {
    Mode1, Mode2, Mode3, Free1, Double1, Smooth1, Smooth2, Stairs, Pulses, Saw, Triangles, Sines
};
enum class EkEnvelopeSmoothingType : int32_t { Mode1, Mode2 };
enum class EkSignalGeneratorMode : int32_t { Normal, Harmonics };

// The system.

enum class EkThreadPriority : int32_t { Idle, Lowest, Low, Normal, High, Highest, Critical };
namespace EkLocale {
// Known by their words only.
enum class Language : int32_t { Default };
// Only Default has an enumerator, but ParseEnum can return others: "Afghanistan" gives Country(1),
// and GetEnumName turns it back into the word.
enum class Country : int32_t { Default };
} // namespace EkLocale

// Drawing and controls.

// Horizontal part + 4 * vertical part.
enum class EkAlignment : int32_t {
    // Top and Bottom restart the count at 4 and 8, so LeftTop is 5 and RightBottom 10, and 3 and 7
    // stay unused. The parts can be taken out again: 10 % 4 = 2 is right and 10 / 4 = 2 is bottom.
    Center, Left, Right, Top = 4, LeftTop, RightTop, Bottom = 8, LeftBottom, RightBottom
};
enum class EkBitmapFill : int32_t { Stretch, HorizontalPattern, VerticalPattern, Pattern };
enum class EkHorizontalObjectLayout : int32_t { Left, Center, Right };
enum class EkVerticalObjectLayout : int32_t { Top, Center, Bottom };
enum class EkControlType : int32_t {
    Empty, NoBackground, Window, Panel, Control, Static, Button, CaptionButton, CheckBox, Tracker, Rotator,
    Knob, HorizontalScrollBar, VerticalScrollBar, Edit, Switcher, ProgressBar, ListBox, TreeControl, TabSet,
    Menu, MenuBar
};
enum class EkCaptionType : int32_t { None, Small, Normal, Large };
enum class EkModalValue : int32_t { None, Ok, Cancel, Yes, No };
// The icons CheckBoxOff, CheckBoxOn and CheckBoxGrayed in EkStdIcon stand in this same order.
enum class EkCheckBoxState : int32_t { Off, On, Grayed };
enum class EkStdCursor : int32_t {
    Arrow, Wait, Cross, IBeam, Link, No, Pen, Eraser, Selection, Move, Size, ArrowUpDown, ArrowLeftRight,
    Hollow
};
enum class EkStdFont : int32_t { Normal, Bold, Italic, Small, Large1, Large2, Large3, Large4 };
enum class EkStdBitmap : int32_t { Yes, No, Notice, Question, Exclamation };
// The style alone uses Instance.
enum class EkStdColor : int32_t { Text, Shape, Highlight, Light, Dark, Red, Green, Blue, Instance };
// Values follow from the order alone, so a new icon goes behind Phone, with its word behind
// "phone", if the existing values are to stay.
enum class EkStdIcon : int32_t {
    Left, Right, Up, Down, Add, Delete, MoveUp, MoveDown, Duplicate, Report, List, Eye, Plus, Minus, Mul, Div,
    Close, Maximize, Unmaximize, Minimize, Help, Collapse, Load, Save, SaveAs, DeleteFile, Directory,
    DirectoryUp, Cancel, OK, Default, Enable, Pencil, Selector, Eraser, Arrow, ClipboardCopy, ClipboardPaste,
    Process, Play, Pause, ZoomIn, ZoomOut, ZoomDefault, Bullet1, Bullet2, Bullet3, CheckBoxOff, CheckBoxOn,
    CheckBoxGrayed, WWW, Mail, Phone
};
enum class EkStdSize : int32_t {
    DefaultLayoutSpace, ScrollerLayoutSpace, ContentSpaceX, ContentSpaceY, ContentBorderX, ContentBorderY,
    ListBoxItemHeight, ListBoxItemCheckBoxSize, TreeItemHeight, TreeItemCheckBoxSize, AlphaEnabled,
    AlphaDisabled, TabSetLeftSize, TabSetRightSize, TabSetOverlapSize, MenuBarLeftSize, MenuBarRightSize,
    MenuBarOverlapSize, CheckBoxIconSize, MaxIconSizeX, MaxIconSizeY, MaxBitmapSizeX, MaxBitmapSizeY,
    HorizontalSplitterSize, VerticalSplitterSize, WindowBorderSizeX, WindowBorderSizeY
};

// clang-format on

const EkEnumNameTable& NamesOf(EkRangeMode);
const EkEnumNameTable& NamesOf(EkNoteControllerMode);
const EkEnumNameTable& NamesOf(EkMultiParameterMode);
const EkEnumNameTable& NamesOf(EkMultiParameterValueMode);
const EkEnumNameTable& NamesOf(EkLimiterMode);
const EkEnumNameTable& NamesOf(EkAttackReleaseMode);
const EkEnumNameTable& NamesOf(EkChannelMode);
const EkEnumNameTable& NamesOf(EkEditorMode);
const EkEnumNameTable& NamesOf(EkCrossoverType);
const EkEnumNameTable& NamesOf(EkFilterType);
const EkEnumNameTable& NamesOf(EkLowPassSlope);
const EkEnumNameTable& NamesOf(EkHighPassSlope);
const EkEnumNameTable& NamesOf(EkEnvelopePointType);
const EkEnumNameTable& NamesOf(EkEnvelopeSmoothingType);
const EkEnumNameTable& NamesOf(EkSignalGeneratorMode);
const EkEnumNameTable& NamesOf(EkThreadPriority);
// This overload must stay declared above the templates below. Argument dependent lookup searches
// only EkLocale for this type, so a global NamesOf declared after them would not be found.
const EkEnumNameTable& NamesOf(EkLocale::Language);
const EkEnumNameTable& NamesOf(EkLocale::Country);
const EkEnumNameTable& NamesOf(EkAlignment);
const EkEnumNameTable& NamesOf(EkBitmapFill);
const EkEnumNameTable& NamesOf(EkHorizontalObjectLayout);
const EkEnumNameTable& NamesOf(EkVerticalObjectLayout);
const EkEnumNameTable& NamesOf(EkControlType);
const EkEnumNameTable& NamesOf(EkCaptionType);
const EkEnumNameTable& NamesOf(EkModalValue);
const EkEnumNameTable& NamesOf(EkCheckBoxState);
const EkEnumNameTable& NamesOf(EkStdCursor);
const EkEnumNameTable& NamesOf(EkStdFont);
const EkEnumNameTable& NamesOf(EkStdBitmap);
const EkEnumNameTable& NamesOf(EkStdColor);
const EkEnumNameTable& NamesOf(EkStdIcon);
const EkEnumNameTable& NamesOf(EkStdSize);

// Empty for a value without a word.
template <class Enumeration> EkString GetEnumName(Enumeration value) {
    // The value is used twice: its type picks the table and its number the position. A value
    // without an enumerator is allowed and goes through the range check in GetName.
    return NamesOf(value).GetName(int(value));
}
// The type can't be deduced from the text, so the caller names it:
// ParseEnum<EkAlignment>(u"left,top") gives 5, LeftTop. For EkAlignment and EkBitmapFill an
// unknown word throws.
template <class Enumeration> Enumeration ParseEnum(std::u16string_view text) {
    // Enumeration() is just a zero value to pick the overload; it has no influence on the result.
    return Enumeration(NamesOf(Enumeration()).Parse(text));
}
