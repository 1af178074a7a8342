#pragma once
#include "tables/table.h"

enum class E_SOUNDTYPE { GUI = 1, BGM, SFX };

namespace TBL {

struct STRINGTABLEDATA {
  std::string ID, Description;
};

struct GAMECONSTANTDATA {
  int ID = 0;
  std::string Name;  // constants are looked up by name, not by ID
  int IntValue = 0;
  float FloatValue = 0;
};

struct FILTERLINGWORDDATA {
  int ID = 0;
  std::string Words;  // one word, lower case
};

struct LOADINGTIPDATA {
  int LoadingTipID = 0;
  std::string LoadingTipText;
};

struct NOTICEDATA {
  int NImageID = 0;  // kind of news; 100000 for image news
  int Priority = 0;
  std::string ImagePath;
};

struct SOUNDDATA {
  int SoundID = 0;
  E_SOUNDTYPE SoundType{};
  std::string Path;
  float Volume = 0;   // not read: the content tool writes each sound at its final volume
  bool Loop = false;  // not read: music always loops, and all other sounds play once
};

using STRINGTABLEDATA_TABLE = Table<STRINGTABLEDATA, &STRINGTABLEDATA::ID>;
using GAMECONSTANTDATA_TABLE = Table<GAMECONSTANTDATA, &GAMECONSTANTDATA::ID>;
using FILTERLINGWORDDATA_TABLE = Table<FILTERLINGWORDDATA, &FILTERLINGWORDDATA::ID>;
using LOADINGTIPDATA_TABLE = Table<LOADINGTIPDATA, &LOADINGTIPDATA::LoadingTipID>;
using NOTICEDATA_TABLE = Table<NOTICEDATA, &NOTICEDATA::NImageID>;
using SOUNDDATA_TABLE = Table<SOUNDDATA, &SOUNDDATA::SoundID>;

// Throws when there is no such constant.
Shared<const GAMECONSTANTDATA> GameConstant(std::string_view name);

// The text of a key in the player's language, or the fallback when there is none.
std::string Text(const std::string& key, const std::string& fallback = "");

// The text of `key`, which says what the player can do, and below it `fault` with the number `result`, which support
// needs.
std::string Explained(const std::string& key, const std::string& fault, int result);

// A duration as text, from units such as {{"Time_Hour", 2}, {"Time_Min", 5}}. Units that are not above 0 are left out.
std::string TimeText(std::initializer_list<std::pair<const char*, int>> units);

}  // namespace TBL
