/*
 * Holds the words of the enumerations and hands them out by type. Each array lists its words so
 * that a word's position equals the enumerator's value. A constant table wraps the array and adds
 * what an empty and an unknown word mean, and a NamesOf overload returns a reference to that
 * table, through which GetEnumName and ParseEnum work. A new enumerator needs its word at the same
 * position here. Arrays and tables are constants of static storage, so the returned references and
 * the spans inside the tables stay valid for the whole run.
 */
#include "foundation/EkEnumerations.h"

namespace {

// Position alone ties a word to its enumerator, not the spelling: "Up and down" at 0 is UpAndDown
// and "Down only" at 3 is DownOnly. Swapping two words would make stored settings read back as the
// other mode.
constexpr EkString rangeModeNames[] = {u"Up and down", u"Full range", u"Up only", u"Down only", u"Interval"};
// Find compares whole words, so the suffix keeps the pairs apart: "On/Off" gives 2 and "On/Off
// (all octaves)" gives 3, whichever comes first in the array.
constexpr EkString noteControllerModeNames[] = {
    u"Linear", u"Logarithmic", u"On/Off", u"On/Off (all octaves)", u"Switch", u"Switch (all octaves)"};
// A word has a value only together with its enumeration: "Switch" is 1 here but 4 in
// noteControllerModeNames. That is why a lookup starts from the type and not from one common list.
constexpr EkString multiParameterModeNames[] = {u"Normal", u"Switch", u"Trigger", u"Banks"};
// All seven words are kept although the table reads back only two, because GetName checks against
// the whole array: value 3 still shows as "Envelope".
constexpr EkString multiParameterValueModeNames[] = {
    u"Percents", u"By first parameter", u"Normal", u"Envelope", u"MIDI Envelope", u"Random", u"Pitch"};
// The words say more than the enumerators: AutomaticOutput, value 1, is written "Automatic output
// gain compensation". The full text has to match when it is read; "Automatic" alone equals none of
// the three and ends as Manual.
constexpr EkString limiterModeNames[] = {u"Manual", u"Automatic output gain compensation",
                                         u"Automatic threshold compensation"};
// "Fast" at 3 is also the fallback of attackReleaseModes, which names it by number. Inserting a
// word before it would need both numbers there changed too.
constexpr EkString attackReleaseModeNames[] = {u"Slowest", u"Slow",    u"Medium", u"Fast",
                                               u"Fastest", u"Extreme", u"Custom", u"Custom (logarithmic)"};
// Here the words and the enumerators differ in meaning as well as in spelling: Mid, value 3, is
// written "Mono", Side, value 4, is "Stereo", and MidSide, value 5, is "Mono + Stereo". Renaming
// the words after the enumerators would leave stored settings with words that no longer match.
constexpr EkString channelModeNames[] = {
    u"Left + Right",       u"Left",    u"Right", u"Mono", u"Stereo", u"Mono + Stereo",
    u"Left + Right (neg)", u"Surround"};
constexpr EkString editorModeNames[] = {u"Sliders", u"Knobs", u"Buttons"};
// The order matters twice: it gives the values, and it puts the words that can be read back in
// front. A further slope after "120dB/oct" would need a count of 7 in crossoverTypes and would
// move the values from Soft1 to Disabled up by one, from 6..13 to 7..14.
constexpr EkString crossoverTypeNames[] = {u"12dB/oct",  u"24dB/oct", u"48dB/oct", u"72dB/oct", u"96dB/oct",
                                           u"120dB/oct", u"Soft 1",   u"Soft 2",   u"Soft 3",   u"Soft 4",
                                           u"Clip 1",    u"Clip 2",   u"Clip 3",   u"Disabled"};
// AllPass (9) and AllPass6 (10) share one word, so the word could not tell them apart when read.
// Both lie beyond the nine names that filterTypes searches, while GetName still gives "AllPass"
// for either value.
constexpr EkString filterTypeNames[] = {u"Peak",     u"LowShelf", u"HighShelf", u"LowPass",
                                        u"HighPass", u"LowPass6", u"HighPass6", u"BandPass",
                                        u"Notch",    u"AllPass",  u"AllPass"};
// After the first entry the slope is 12 times the position: "LP 48" stands at 4 and "LP 120" at
// 10. "LP 6" at 0 breaks the pattern, so a slope can't be computed from the value without treating
// 0 apart.
constexpr EkString lowPassSlopeNames[] = {u"LP 6",  u"LP 12", u"LP 24", u"LP 36",  u"LP 48", u"LP 60",
                                          u"LP 72", u"LP 84", u"LP 96", u"LP 108", u"LP 120"};
// Runs in step with lowPassSlopeNames, so one value means the same slope in both: 2 is "LP 24"
// there and "HP 24" here. The prefix makes the words differ, so a low pass word read as
// EkHighPassSlope is unknown and gives HP6.
constexpr EkString highPassSlopeNames[] = {u"HP 6",  u"HP 12", u"HP 24", u"HP 36",  u"HP 48", u"HP 60",
                                           u"HP 72", u"HP 84", u"HP 96", u"HP 108", u"HP 120"};
// The digit is part of the word and not the value: "Free 1" is 3, "Double 1" is 4 and "Smooth 2"
// is 6.
constexpr EkString envelopePointTypeNames[] = {u"Mode 1",   u"Mode 2",   u"Mode 3",    u"Free 1",
                                               u"Double 1", u"Smooth 1", u"Smooth 2",  u"Stairs",
                                               u"Pulses",   u"Saw",      u"Triangles", u"Sines"};
// The same two words open envelopePointTypeNames with the same values 0 and 1, but "Mode 3" exists
// only there; read as a smoothing type it is unknown and gives Mode1.
constexpr EkString envelopeSmoothingTypeNames[] = {u"Mode 1", u"Mode 2"};
constexpr EkString signalGeneratorModeNames[] = {u"Normal", u"Harmonics"};
// Runs from the lowest priority to the highest, with "Normal" in the middle at 3, so a larger
// value means a more urgent thread.
constexpr EkString threadPriorityNames[] = {u"Idle", u"Lowest",  u"Low",     u"Normal",
                                            u"High", u"Highest", u"Critical"};
// The array is the only place that gives the languages their values, since the enumeration names
// just Default. "C" is 1, "English" is 31 and the last word, "Nynorsk", is 141. It stands behind
// "Zulu" out of the alphabet, and moving it to its place among the other N words would shift the
// values of the languages after it.
constexpr EkString languageNames[] = {
    u"Default",     u"C",          u"Abkhazian",   u"Afan",      u"Afar",          u"Afrikaans",
    u"Albanian",    u"Amharic",    u"Arabic",      u"Armenian",  u"Assamese",      u"Aymara",
    u"Azerbaijani", u"Bashkir",    u"Basque",      u"Bengali",   u"Bhutani",       u"Bihari",
    u"Bislama",     u"Breton",     u"Bulgarian",   u"Burmese",   u"Byelorussian",  u"Cambodian",
    u"Catalan",     u"Chinese",    u"Corsican",    u"Croatian",  u"Czech",         u"Danish",
    u"Dutch",       u"English",    u"Esperanto",   u"Estonian",  u"Faroese",       u"Fiji",
    u"Finnish",     u"French",     u"Frisian",     u"Gaelic",    u"Galician",      u"Georgian",
    u"German",      u"Greek",      u"Greenlandic", u"Guarani",   u"Gujarati",      u"Hausa",
    u"Hebrew",      u"Hindi",      u"Hungarian",   u"Icelandic", u"Indonesian",    u"Interlingua",
    u"Interlingue", u"Inuktitut",  u"Inupiak",     u"Irish",     u"Italian",       u"Japanese",
    u"Javanese",    u"Kannada",    u"Kashmiri",    u"Kazakh",    u"Kinyarwanda",   u"Kirghiz",
    u"Korean",      u"Kurdish",    u"Kurundi",     u"Laothian",  u"Latin",         u"Latvian",
    u"Lingala",     u"Lithuanian", u"Macedonian",  u"Malagasy",  u"Malay",         u"Malayalam",
    u"Maltese",     u"Maori",      u"Marathi",     u"Moldavian", u"Mongolian",     u"Nauru",
    u"Nepali",      u"Norwegian",  u"Occitan",     u"Oriya",     u"Pashto",        u"Persian",
    u"Polish",      u"Portuguese", u"Punjabi",     u"Quechua",   u"RhaetoRomance", u"Romanian",
    u"Russian",     u"Samoan",     u"Sangho",      u"Sanskrit",  u"Serbian",       u"SerboCroatian",
    u"Sesotho",     u"Setswana",   u"Shona",       u"Sindhi",    u"Singhalese",    u"Siswati",
    u"Slovak",      u"Slovenian",  u"Somali",      u"Spanish",   u"Sundanese",     u"Swahili",
    u"Swedish",     u"Tagalog",    u"Tajik",       u"Tamil",     u"Tatar",         u"Telugu",
    u"Thai",        u"Tibetan",    u"Tigrinya",    u"Tonga",     u"Tsonga",        u"Turkish",
    u"Turkmen",     u"Twi",        u"Uigur",       u"Ukrainian", u"Urdu",          u"Uzbek",
    u"Vietnamese",  u"Volapuk",    u"Welsh",       u"Wolof",     u"Xhosa",         u"Yiddish",
    u"Yoruba",      u"Zhuang",     u"Zulu",        u"Nynorsk"};
// As with the languages, the position is the only source of a country's value, from "Default" at 0
// and "Afghanistan" at 1 to "Zimbabwe" at 240. The words are written without spaces, as in
// "UnitedStates". The order isn't strictly alphabetical, for example "IvoryCoast" stands between
// "CostaRica" and "Croatia", so sorting the array would change values.
constexpr EkString countryNames[] = {u"Default",
                                     u"Afghanistan",
                                     u"Albania",
                                     u"Algeria",
                                     u"AmericanSamoa",
                                     u"Andorra",
                                     u"Angola",
                                     u"Anguilla",
                                     u"Antarctica",
                                     u"AntiguaAndBarbuda",
                                     u"Argentina",
                                     u"Armenia",
                                     u"Aruba",
                                     u"Australia",
                                     u"Austria",
                                     u"Azerbaijan",
                                     u"Bahamas",
                                     u"Bahrain",
                                     u"Bangladesh",
                                     u"Barbados",
                                     u"Belarus",
                                     u"Belgium",
                                     u"Belize",
                                     u"Benin",
                                     u"Bermuda",
                                     u"Bhutan",
                                     u"Bolivia",
                                     u"BosniaAndHerzegowina",
                                     u"Botswana",
                                     u"BouvetIsland",
                                     u"Brazil",
                                     u"BritishIndianOceanTerritory",
                                     u"BruneiDarussalam",
                                     u"Bulgaria",
                                     u"BurkinaFaso",
                                     u"Burundi",
                                     u"Cambodia",
                                     u"Cameroon",
                                     u"Canada",
                                     u"CapeVerde",
                                     u"CaymanIslands",
                                     u"CentralAfricanRepublic",
                                     u"Chad",
                                     u"Chile",
                                     u"China",
                                     u"ChristmasIsland",
                                     u"CocosIslands",
                                     u"Colombia",
                                     u"Comoros",
                                     u"DemocraticRepublicOfCongo",
                                     u"PeoplesRepublicOfCongo",
                                     u"CookIslands",
                                     u"CostaRica",
                                     u"IvoryCoast",
                                     u"Croatia",
                                     u"Cuba",
                                     u"Cyprus",
                                     u"CzechRepublic",
                                     u"Denmark",
                                     u"Djibouti",
                                     u"Dominica",
                                     u"DominicanRepublic",
                                     u"EastTimor",
                                     u"Ecuador",
                                     u"Egypt",
                                     u"ElSalvador",
                                     u"EquatorialGuinea",
                                     u"Eritrea",
                                     u"Estonia",
                                     u"Ethiopia",
                                     u"FalklandIslands",
                                     u"FaroeIslands",
                                     u"Fiji",
                                     u"Finland",
                                     u"France",
                                     u"MetropolitanFrance",
                                     u"FrenchGuiana",
                                     u"FrenchPolynesia",
                                     u"FrenchSouthernTerritories",
                                     u"Gabon",
                                     u"Gambia",
                                     u"Georgia",
                                     u"Germany",
                                     u"Ghana",
                                     u"Gibraltar",
                                     u"Greece",
                                     u"Greenland",
                                     u"Grenada",
                                     u"Guadeloupe",
                                     u"Guam",
                                     u"Guatemala",
                                     u"Guinea",
                                     u"GuineaBissau",
                                     u"Guyana",
                                     u"Haiti",
                                     u"HeardAndMcDonaldIslands",
                                     u"Honduras",
                                     u"HongKong",
                                     u"Hungary",
                                     u"Iceland",
                                     u"India",
                                     u"Indonesia",
                                     u"Iran",
                                     u"Iraq",
                                     u"Ireland",
                                     u"Israel",
                                     u"Italy",
                                     u"Jamaica",
                                     u"Japan",
                                     u"Jordan",
                                     u"Kazakhstan",
                                     u"Kenya",
                                     u"Kiribati",
                                     u"DemocraticRepublicOfKorea",
                                     u"RepublicOfKorea",
                                     u"Kuwait",
                                     u"Kyrgyzstan",
                                     u"Lao",
                                     u"Latvia",
                                     u"Lebanon",
                                     u"Lesotho",
                                     u"Liberia",
                                     u"LibyanArabJamahiriya",
                                     u"Liechtenstein",
                                     u"Lithuania",
                                     u"Luxembourg",
                                     u"Macau",
                                     u"Macedonia",
                                     u"Madagascar",
                                     u"Malawi",
                                     u"Malaysia",
                                     u"Maldives",
                                     u"Mali",
                                     u"Malta",
                                     u"MarshallIslands",
                                     u"Martinique",
                                     u"Mauritania",
                                     u"Mauritius",
                                     u"Mayotte",
                                     u"Mexico",
                                     u"Micronesia",
                                     u"Moldova",
                                     u"Monaco",
                                     u"Mongolia",
                                     u"Montserrat",
                                     u"Morocco",
                                     u"Mozambique",
                                     u"Myanmar",
                                     u"Namibia",
                                     u"Nauru",
                                     u"Nepal",
                                     u"Netherlands",
                                     u"NetherlandsAntilles",
                                     u"NewCaledonia",
                                     u"NewZealand",
                                     u"Nicaragua",
                                     u"Niger",
                                     u"Nigeria",
                                     u"Niue",
                                     u"NorfolkIsland",
                                     u"NorthernMarianaIslands",
                                     u"Norway",
                                     u"Oman",
                                     u"Pakistan",
                                     u"Palau",
                                     u"PalestinianTerritory",
                                     u"Panama",
                                     u"PapuaNewGuinea",
                                     u"Paraguay",
                                     u"Peru",
                                     u"Philippines",
                                     u"Pitcairn",
                                     u"Poland",
                                     u"Portugal",
                                     u"PuertoRico",
                                     u"Qatar",
                                     u"Reunion",
                                     u"Romania",
                                     u"RussianFederation",
                                     u"Rwanda",
                                     u"SaintKittsAndNevis",
                                     u"StLucia",
                                     u"StVincentAndTheGrenadines",
                                     u"Samoa",
                                     u"SanMarino",
                                     u"SaoTomeAndPrincipe",
                                     u"SaudiArabia",
                                     u"Senegal",
                                     u"Seychelles",
                                     u"SierraLeone",
                                     u"Singapore",
                                     u"Slovakia",
                                     u"Slovenia",
                                     u"SolomonIslands",
                                     u"Somalia",
                                     u"SouthAfrica",
                                     u"SouthGeorgiaAndTheSouthSandwichIslands",
                                     u"Spain",
                                     u"SriLanka",
                                     u"StHelena",
                                     u"StPierreAndMiquelon",
                                     u"Sudan",
                                     u"Suriname",
                                     u"SvalbardAndJanMayenIslands",
                                     u"Swaziland",
                                     u"Sweden",
                                     u"Switzerland",
                                     u"SyrianArabRepublic",
                                     u"Taiwan",
                                     u"Tajikistan",
                                     u"Tanzania",
                                     u"Thailand",
                                     u"Togo",
                                     u"Tokelau",
                                     u"Tonga",
                                     u"TrinidadAndTobago",
                                     u"Tunisia",
                                     u"Turkey",
                                     u"Turkmenistan",
                                     u"TurksAndCaicosIslands",
                                     u"Tuvalu",
                                     u"Uganda",
                                     u"Ukraine",
                                     u"UnitedArabEmirates",
                                     u"UnitedKingdom",
                                     u"UnitedStates",
                                     u"UnitedStatesMinorOutlyingIslands",
                                     u"Uruguay",
                                     u"Uzbekistan",
                                     u"Vanuatu",
                                     u"VaticanCityState",
                                     u"Venezuela",
                                     u"VietNam",
                                     u"BritishVirginIslands",
                                     u"USVirginIslands",
                                     u"WallisAndFutunaIslands",
                                     u"WesternSahara",
                                     u"Yemen",
                                     u"Yugoslavia",
                                     u"Zambia",
                                     u"Zimbabwe"};
// The position is the horizontal part plus 4 times the vertical part, with center as 0 in both:
// "right,top" is 2 + 4 * 1 = 6 and "left,bottom" is 1 + 4 * 2 = 9. There are only three horizontal
// parts, so positions 3 and 7 belong to no enumerator. "yyy" and "xxx" fill them and keep
// "center,top" at 4 and "center,bottom" at 8; removing either would shift all the words behind it.
constexpr EkString alignmentNames[] = {u"center,center", u"left,center", u"right,center", u"yyy",
                                       u"center,top",    u"left,top",    u"right,top",    u"xxx",
                                       u"center,bottom", u"left,bottom", u"right,bottom"};
// The words shorten the direction to one letter: HorizontalPattern, value 1, is "HPattern" and
// VerticalPattern, value 2, is "VPattern". The long form is no word of this table, and bitmapFills
// throws on it.
constexpr EkString bitmapFillNames[] = {u"Stretch", u"HPattern", u"VPattern", u"Pattern"};
// Counts from left to right, unlike EkAlignment, where center comes first: "Center" is 1 here and
// the centered part of an alignment is 0. The values of the two can't be exchanged without a
// conversion.
constexpr EkString horizontalObjectLayoutNames[] = {u"Left", u"Center", u"Right"};
// Counts from top to bottom, so "Top" is 0 and "Center" is 1, while in the vertical part of
// EkAlignment center is 0 and top is 1.
constexpr EkString verticalObjectLayoutNames[] = {u"Top", u"Center", u"Bottom"};
// The word "empty" is an ordinary name with the value 0. Text without characters never reaches the
// search, because Parse answers it first, but it gives the same Empty. The scroll bars are
// shortened: HorizontalScrollBar, value 12, is "hscrollbar".
constexpr EkString controlTypeNames[] = {
    u"empty",       u"nobackground",  u"window",   u"panel",    u"control",     u"static",
    u"button",      u"captionbutton", u"checkbox", u"tracker",  u"rotator",     u"knob",
    u"hscrollbar",  u"vscrollbar",    u"edit",     u"switcher", u"progressbar", u"listbox",
    u"treecontrol", u"tabset",        u"menu",     u"menubar"};
constexpr EkString captionTypeNames[] = {u"none", u"small", u"normal", u"large"};
// "none" and "no" are different answers, at 0 and 4. Since whole words are compared, "no" doesn't
// match "none", which stands before it.
constexpr EkString modalValueNames[] = {u"none", u"ok", u"cancel", u"yes", u"no"};
// "grayed" is a third state with the value 2, so the value can't be treated as a plain true or
// false.
constexpr EkString checkBoxStateNames[] = {u"off", u"on", u"grayed"};
// ArrowUpDown and ArrowLeftRight are shortened to "arrowud" at 11 and "arrowlr" at 12. "arrow" and
// "eraser" are icon words as well, but with other values: 0 and 7 here, 35 and 34 in stdIconNames.
constexpr EkString stdCursorNames[] = {u"arrow", u"wait",    u"cross",   u"ibeam",     u"link",
                                       u"no",    u"pen",     u"eraser",  u"selection", u"move",
                                       u"size",  u"arrowud", u"arrowlr", u"hollow"};
// The number in "large1" to "large4" is not the value: they stand at 4 to 7, behind the four plain
// fonts.
constexpr EkString stdFontNames[] = {u"normal", u"bold",   u"italic", u"small",
                                     u"large1", u"large2", u"large3", u"large4"};
// "yes" and "no" occur in modalValueNames too, at 3 and 4; as bitmaps they are 0 and 1, so a value
// must not be carried from one enumeration to the other.
constexpr EkString stdBitmapNames[] = {u"yes", u"no", u"notice", u"question", u"exclamation"};
// "instance" has to stay last, because stdColors leaves it out of the search by counting only the
// eight words before it. A new color that definitions may name belongs in front of it, with the
// enumeration and the count changed to suit.
constexpr EkString stdColorNames[] = {u"text", u"shape", u"highlight", u"light",   u"dark",
                                      u"red",  u"green", u"blue",      u"instance"};
// The three check box icons follow the order of EkCheckBoxState: "checkboxoff", "checkboxon" and
// "checkboxgrayed" at 47, 48 and 49 are 47 plus the state's 0, 1 or 2. "default" at 30 is an icon
// of its own and not what an empty word gives; that is "left" at 0.
constexpr EkString stdIconNames[] = {
    u"left",          u"right",          u"up",        u"down",        u"add",     u"delete",
    u"moveup",        u"movedown",       u"duplicate", u"report",      u"list",    u"eye",
    u"plus",          u"minus",          u"mul",       u"div",         u"close",   u"maximize",
    u"unmaximize",    u"minimize",       u"help",      u"collapse",    u"load",    u"save",
    u"saveas",        u"deletefile",     u"directory", u"directoryup", u"cancel",  u"ok",
    u"default",       u"enable",         u"pencil",    u"selector",    u"eraser",  u"arrow",
    u"clipboardcopy", u"clipboardpaste", u"process",   u"play",        u"pause",   u"zoomin",
    u"zoomout",       u"zoomdefault",    u"bullet1",   u"bullet2",     u"bullet3", u"checkboxoff",
    u"checkboxon",    u"checkboxgrayed", u"www",       u"mail",        u"phone"};
// Many words are far from their enumerators, so only the position shows what belongs together:
// ContentSpaceX, value 2, is "xspaceinekcontent", ListBoxItemHeight, value 6, is
// "defaultlistboxitemheight" and MaxIconSizeX, value 19, is "maxstdiconsizex". When a size is
// added, count the position in both lists.
constexpr EkString stdSizeNames[] = {u"deflayoutspace",
                                     u"scrollerlayoutspace",
                                     u"xspaceinekcontent",
                                     u"yspaceinekcontent",
                                     u"xborderinekcontent",
                                     u"yborderinekcontent",
                                     u"defaultlistboxitemheight",
                                     u"listboxitemcheckboxsize",
                                     u"defaulttreeitemheight",
                                     u"treeitemcheckboxsize",
                                     u"alphaenabled",
                                     u"alphadisabled",
                                     u"tabsetleftsize",
                                     u"tabsetrightsize",
                                     u"tabsetoverlapsize",
                                     u"menubarleftsize",
                                     u"menubarrightsize",
                                     u"menubaroverlapsize",
                                     u"checkboxiconsize",
                                     u"maxstdiconsizex",
                                     u"maxstdiconsizey",
                                     u"maxstdbitmapsizex",
                                     u"maxstdbitmapsizey",
                                     u"hsplittersize",
                                     u"vsplittersize",
                                     u"windowbordersizex",
                                     u"windowbordersizey"};

// The two numbers are the values for an empty and an unknown word. Without a fourth argument the
// count becomes the array's size, here 5, so all the names can be read back. Both "" and a word
// such as "Sideways" give 0, UpAndDown, and the caller can't tell them from a real "Up and down";
// Find can, as it returns -1.
constexpr EkEnumNameTable rangeModes(rangeModeNames, 0, 0);
constexpr EkEnumNameTable noteControllerModes(noteControllerModeNames, 0, 0);
constexpr EkEnumNameTable multiParameterModes(multiParameterModeNames, 0, 0);
// The count of 2 ends the search after "By first parameter". "Pitch", though it is in the array at
// 6, is therefore unknown and reads as 0, Percents, while GetName(6) still gives "Pitch".
constexpr EkEnumNameTable multiParameterValueModes(multiParameterValueModeNames, 0, 0, 2);
constexpr EkEnumNameTable limiterModes(limiterModeNames, 0, 0);
// The one table whose fallback isn't 0: an empty or unknown word gives 3, Fast, and not Slowest,
// the first enumerator.
constexpr EkEnumNameTable attackReleaseModes(attackReleaseModeNames, 3, 3);
constexpr EkEnumNameTable channelModes(channelModeNames, 0, 0);
constexpr EkEnumNameTable editorModes(editorModeNames, 0, 0);
// With a count of 6 the search covers "12dB/oct" to "120dB/oct", positions 0 to 5. "Soft 1" at 6
// and "Disabled" at 13 are shown by GetName but read as 0, Slope12, so writing and reading such a
// value doesn't bring it back.
constexpr EkEnumNameTable crossoverTypes(crossoverTypeNames, 0, 0, 6);
// The count of 9 ends the search at "Notch", position 8. "AllPass" is then an unknown word and
// reads as 0, Peak.
constexpr EkEnumNameTable filterTypes(filterTypeNames, 0, 0, 9);
constexpr EkEnumNameTable lowPassSlopes(lowPassSlopeNames, 0, 0);
constexpr EkEnumNameTable highPassSlopes(highPassSlopeNames, 0, 0);
constexpr EkEnumNameTable envelopePointTypes(envelopePointTypeNames, 0, 0);
constexpr EkEnumNameTable envelopeSmoothingTypes(envelopeSmoothingTypeNames, 0, 0);
constexpr EkEnumNameTable signalGeneratorModes(signalGeneratorModeNames, 0, 0);
// An empty or unknown word gives 0, which is Idle and not Normal. Code that wants Normal as its
// default has to choose it before it parses.
constexpr EkEnumNameTable threadPriorities(threadPriorityNames, 0, 0);
// An unknown language reads as 0, Default, just as an empty word does, so a misspelled name raises
// no error.
constexpr EkEnumNameTable languages(languageNames, 0, 0);
constexpr EkEnumNameTable countries(countryNames, 0, 0);
// The text as third argument picks the other constructor: an unknown word throws instead of
// falling back. "left,middle" gives the message with that word in the brackets, but an empty word
// is no error and gives 0, Center. The table keeps only a view of the message, which a literal
// outlives.
constexpr EkEnumNameTable alignments(alignmentNames, 0, u"Invalid EkAlignment identifier to parse ({0}).");
// Throws for an unknown word as alignments does, while an empty one gives Stretch. An exception
// here reaches the caller of ParseEnum, which doesn't catch it.
constexpr EkEnumNameTable bitmapFills(bitmapFillNames, 0, u"Invalid EkBitmapFill identifier to parse ({0}).");
constexpr EkEnumNameTable horizontalObjectLayouts(horizontalObjectLayoutNames, 0, 0);
constexpr EkEnumNameTable verticalObjectLayouts(verticalObjectLayoutNames, 0, 0);
constexpr EkEnumNameTable controlTypes(controlTypeNames, 0, 0);
constexpr EkEnumNameTable captionTypes(captionTypeNames, 0, 0);
constexpr EkEnumNameTable modalValues(modalValueNames, 0, 0);
// A word other than the three states, such as "true", reads as 0 and leaves the box Off.
constexpr EkEnumNameTable checkBoxStates(checkBoxStateNames, 0, 0);
constexpr EkEnumNameTable stdCursors(stdCursorNames, 0, 0);
constexpr EkEnumNameTable stdFonts(stdFontNames, 0, 0);
constexpr EkEnumNameTable stdBitmaps(stdBitmapNames, 0, 0);
// Counts 8 of the 9 words, so "instance" in a definition is unknown and reads as 0, Text, while
// GetName(8) still gives the word.
constexpr EkEnumNameTable stdColors(stdColorNames, 0, 0, 8);
// An unknown icon word gives 0, and that is a real icon, Left, since the enumeration has no value
// for "no icon".
constexpr EkEnumNameTable stdIcons(stdIconNames, 0, 0);
constexpr EkEnumNameTable stdSizes(stdSizeNames, 0, 0);

} // namespace

// The parameter has no name because its value is never read; the type alone picks the overload at
// compile time. A scoped enumeration doesn't convert to another one, so a type without an overload
// of its own fails to compile and can't end up with a wrong table.
const EkEnumNameTable& NamesOf(EkRangeMode) { return rangeModes; }
const EkEnumNameTable& NamesOf(EkNoteControllerMode) { return noteControllerModes; }
const EkEnumNameTable& NamesOf(EkMultiParameterMode) { return multiParameterModes; }
const EkEnumNameTable& NamesOf(EkMultiParameterValueMode) { return multiParameterValueModes; }
const EkEnumNameTable& NamesOf(EkLimiterMode) { return limiterModes; }
const EkEnumNameTable& NamesOf(EkAttackReleaseMode) { return attackReleaseModes; }
const EkEnumNameTable& NamesOf(EkChannelMode) { return channelModes; }
const EkEnumNameTable& NamesOf(EkEditorMode) { return editorModes; }
const EkEnumNameTable& NamesOf(EkCrossoverType) { return crossoverTypes; }
const EkEnumNameTable& NamesOf(EkFilterType) { return filterTypes; }
const EkEnumNameTable& NamesOf(EkLowPassSlope) { return lowPassSlopes; }
const EkEnumNameTable& NamesOf(EkHighPassSlope) { return highPassSlopes; }
const EkEnumNameTable& NamesOf(EkEnvelopePointType) { return envelopePointTypes; }
const EkEnumNameTable& NamesOf(EkEnvelopeSmoothingType) { return envelopeSmoothingTypes; }
const EkEnumNameTable& NamesOf(EkSignalGeneratorMode) { return signalGeneratorModes; }
const EkEnumNameTable& NamesOf(EkThreadPriority) { return threadPriorities; }
// The overload takes the enumeration from EkLocale but is itself a global function, like the
// others, which decides where it can be found from a template.
const EkEnumNameTable& NamesOf(EkLocale::Language) { return languages; }
const EkEnumNameTable& NamesOf(EkLocale::Country) { return countries; }
// Parsing through this table can throw, unlike most of the others, so callers that read alignments
// from text need to expect an EkException.
const EkEnumNameTable& NamesOf(EkAlignment) { return alignments; }
const EkEnumNameTable& NamesOf(EkBitmapFill) { return bitmapFills; }
const EkEnumNameTable& NamesOf(EkHorizontalObjectLayout) { return horizontalObjectLayouts; }
const EkEnumNameTable& NamesOf(EkVerticalObjectLayout) { return verticalObjectLayouts; }
const EkEnumNameTable& NamesOf(EkControlType) { return controlTypes; }
const EkEnumNameTable& NamesOf(EkCaptionType) { return captionTypes; }
const EkEnumNameTable& NamesOf(EkModalValue) { return modalValues; }
const EkEnumNameTable& NamesOf(EkCheckBoxState) { return checkBoxStates; }
const EkEnumNameTable& NamesOf(EkStdCursor) { return stdCursors; }
const EkEnumNameTable& NamesOf(EkStdFont) { return stdFonts; }
const EkEnumNameTable& NamesOf(EkStdBitmap) { return stdBitmaps; }
const EkEnumNameTable& NamesOf(EkStdColor) { return stdColors; }
const EkEnumNameTable& NamesOf(EkStdIcon) { return stdIcons; }
const EkEnumNameTable& NamesOf(EkStdSize) { return stdSizes; }
