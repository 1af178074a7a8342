#pragma once
#include "tables/table.h"

enum class E_SOUNDTYPE { GUI = 1, BGM, SFX };

namespace TBL {

struct STRINGTABLEDATA {
  std::string ID, Description;  // Description is the text itself
};

struct GAMECONSTANTDATA {
  int ID = 0;
  std::string Name;  // the game looks up constants by their names, not by their IDs
  int IntValue = 0;
  float FloatValue = 0;
};

struct FILTERLINGWORDDATA {
  int ID = 0;
  std::string Words;  // one word that nicknames may not contain, in lower case
};

struct LOADINGTIPDATA {
  int LoadingTipID = 0;
  std::string LoadingTipText;
};

// The picture and the priority of news.
struct NOTICEDATA {
  static constexpr int PictureNewsID = 100000;  // the NImageID of all news that consist of a picture
  int NImageID = 0;                             // for news that consist of text, the topic's value in GMNewsTypeImg
  int Priority = 0;
  std::string ImagePath;
};

struct SOUNDDATA {
  int SoundID = 0;
  E_SOUNDTYPE SoundType{};
  std::string Path;
  float Volume = 0;   // not used: the sound files already have the right volume
  bool Loop = false;  // not used: music always loops, and all other sounds play once
};

using STRINGTABLEDATA_TABLE = Table<STRINGTABLEDATA, &STRINGTABLEDATA::ID>;
using GAMECONSTANTDATA_TABLE = Table<GAMECONSTANTDATA, &GAMECONSTANTDATA::ID>;
using FILTERLINGWORDDATA_TABLE = Table<FILTERLINGWORDDATA, &FILTERLINGWORDDATA::ID>;
using LOADINGTIPDATA_TABLE = Table<LOADINGTIPDATA, &LOADINGTIPDATA::LoadingTipID>;
using NOTICEDATA_TABLE = Table<NOTICEDATA, &NOTICEDATA::NImageID>;
using SOUNDDATA_TABLE = Table<SOUNDDATA, &SOUNDDATA::SoundID>;

// Returns the constant whose Name is `name`. Throws if there is none.
Shared<const GAMECONSTANTDATA> GameConstant(std::string_view name);

// The text of the key in the player's language. The tables on the patch server can be older than the program, and lack
// the key. Then returns `fallback` or, without this argument, the text in fallback_texts.cpp.
std::string Text(const std::string& key);
std::string Text(const std::string& key, const std::string& fallback);

// Returns a message about a failed request. The first line is the text of the key. The second line is `result_format`,
// such as "Login Fail : {0}", with `result` in place of {0}.
std::string MessageWithResult(const std::string& key, const std::string& result_format, int result);

// A duration as text: {{"Time_Hour", 2}, {"Time_Min", 5}} becomes "2h 5m". Leaves out units with 0 or less.
std::string TimeText(std::initializer_list<std::pair<const char*, int>> units);

}  // namespace TBL
