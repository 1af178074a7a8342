#pragma once
#include <optional>

#include "ui/icon.h"

enum class UserItemType;

// Where the result of AmountPicture is shown.
enum class AmountPictureKind {
  Icon,
  EventIcon,  // on event pages; differs from Icon only in the picture for a large amount of jewels
  Card,       // on the large cards that show received items
};
// Returns the picture for a small, medium or large amount of gold or jewels.
std::string AmountPicture(UserItemType type, int count, AmountPictureKind kind);

// An icon for an item, a monster or a card class. A tap on the icon opens its tooltip, if it has one.
class ItemIcon : public Icon {
 public:
  Ref<Picture> Image, BackImage;
  Ref<Picture> DisableRecvImage;  // covers a card pack for which the player has no free slot
  IconType iconType = IconType::None;
  Ref<Label> CountText, LevelText;
  bool unknown = false;  // true if the icon hides which monster or class it stands for
  bool TooltipOn = true;
  int Count = 0, Level = 0;
  Ref<SceneObject> CountOverReward;  // shows what the player gets instead of surplus copies of a card or avatar
  Ref<Picture> CountOverRewardIcon;
  Ref<Label> CountOverRewardText;

  // If `shows_placeholder` is true, SetMonsterIcon and SetCardClassIcon show a placeholder instead of the picture. The
  // other functions ignore this parameter.
  void SetIcon(int item_id, int item_count, SpriteAlignment tooltip_position, SpriteAlignment tooltip_pivot,
      bool shows_placeholder, bool is_battle_result_reward);
  void SetRecordCardIcon(int card_id, int card_level, SpriteAlignment tooltip_position, SpriteAlignment tooltip_pivot,
      bool shows_placeholder);
  void SetEventModeCardIcon(int card_id, int card_level, SpriteAlignment tooltip_position,
      SpriteAlignment tooltip_pivot, bool shows_placeholder) {
    SetRecordCardIcon(card_id, card_level, tooltip_position, tooltip_pivot, shows_placeholder);
  }
  void SetMonsterIcon(
      int monster_id, SpriteAlignment tooltip_position, SpriteAlignment tooltip_pivot, bool shows_placeholder);
  void SetCardClassIcon(
      int class_type, SpriteAlignment tooltip_position, SpriteAlignment tooltip_pivot, bool shows_placeholder);
  void SetCountOverRewardInfo(bool show, int item_id, int item_count);
  void ShowDisableRecvImage();

  void OnClick() override;

 private:
  void ResetIcon(int id, IconType type, SpriteAlignment pos, SpriteAlignment pivot);
  void ShowCard(int card_id, bool on_battle_result);
  void ShowPicture(const std::string& path, const std::string& placeholder);

  std::optional<std::string> original_background_;  // BackImage's original picture, which some items replace
};
