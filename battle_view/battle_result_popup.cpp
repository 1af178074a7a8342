#include "battle_view/battle_result_popup.h"

#include "account/card_pack_info.h"
#include "account/user_info_manager.h"
#include "app/scene_change_manager.h"
#include "battle_view/battle_manager.h"
#include "battle_view/battle_ui.h"
#include "core/coroutine_ex.h"
#include "core/prefab_const_data.h"
#include "core/sound_manager.h"
#include "core/string_util.h"
#include "core/tween.h"
#include "engine/clamped_int.h"
#include "engine/layout.h"
#include "lobby/matching_packets.h"
#include "lobby/two_side_image_rotation.h"
#include "net/network_manager.h"
#include "progression/quest_complete_info.h"
#include "tables/mode_tables.h"
#include "tables/quest_tables.h"
#include "tables/text_tables.h"
#include "ui/filled_fraction.h"
#include "ui/item_icon.h"
#include "ui/portrait.h"

COMPONENT(BattleResultPopup, UIPopupBase) {
  FIELDS(BackGround, QuestInfo, IconList)
  FIELDS(Maze, MazeName, UseCardCount, PlayTime, MazeWin, MazeLose, BossClear, BossImage, PVE_PerfectCountText)
  FIELDS(PVP, MyWin, MyLose, EnemyWin, EnemyLose, MyAvatar, EnemyAvatar, MyNicName, EnemyNicName, TrophyIcon, MyGiveup,
      EnemyGiveup, PVP_PerfectCountText)
  OPTIONAL(MyGuildName, EnemyGuildName, PVP_MyInfoImageTween, PVP_EnemyInfoImageTween, PVP_FlashEffectTransform)
  FIELDS(COOP, COOP_MyAvatar, COOP_PartnerAvatar, COOP_MyNicName, COOP_PartnerNicName, COOP_RoundText, COOP_Clear,
      COOP_LastRound, COOP_PerfectCountText)
  OPTIONAL(COOP_MyGuildName, COOP_PartnerGuildName)
  FIELDS(PVE_Win_SoundID, PVP_Win_SoundID, COOP_Win_SoundID, Lose_SoundID, PVP_WinEffectPrefabName)
  CALLS(OnClickClose, OnClick_Close)
}

using engine::ToText;

static constexpr float FlashDelay = 0.1f, RewardInterval = 0.3f;  // seconds

// ---- rewards ----

void BattlePVPResultInfo::AddRewardItemInfo(const BattleResultRewardItemInfo& reward_item) {
  const UserItemInfo& added = reward_item.RewardItemInfo;
  const auto same = std::ranges::find_if(RewardItemInfoList,
      [&](const BattleResultRewardItemInfo& entry) { return entry.RewardItemInfo.ItemID == added.ItemID; });
  if (same == RewardItemInfoList.end()) {
    RewardItemInfoList.push_back(reward_item);
    return;
  }
  same->RewardItemInfo.ItemCount = ClampedSum(same->RewardItemInfo.ItemCount, added.ItemCount);
  same->RewardItemInfo.AddCountOverRewardInfo(added.CountOverRewardItemID, added.CountOverRewardItemCount);
}

int BattleResultPopup::GetItemIconType(int item_id) {
  const auto item = TBL::ITEMDATA_TABLE::FindById(item_id);
  return item ? static_cast<int>(item->ItemType) : 0;
}

bool BattleResultPopup::IsShowBattleZoneResult(int item_id) {
  using enum UserItemType;
  constexpr UserItemType Shown[] = {
      None, Gold, Cash, QuestPoint, HonorPoint, RoyalPassPoint, MasteryPoint, Exp, Trophy, Card, CardPack, Avatar};
  const auto item = TBL::ITEMDATA_TABLE::FindById(item_id);
  return item && std::ranges::find(Shown, item->ItemType) != std::end(Shown);
}

void BattleResultPopup::ShowTrophies(const UserItemInfo& item) {
  constexpr Color Won{0.49f, 1, 0.13f}, Lost{1, 0.08f, 1};
  TrophyIcon->SetIcon(item.ItemID, item.ItemCount, SpriteAlignment::TopLeft, SpriteAlignment::BottomLeft, false, true);
  TrophyIcon->SetObjectActive(true);
  TrophyIcon->CountText->text = engine::Format(item.ItemCount >= 1 ? "+{0}" : "{0}", item.ItemCount);
  TrophyIcon->CountText->color = item.ItemCount >= 1 ? Won : Lost;
}

// Shows what the player gets instead of surplus copies of a card or avatar.
static void ShowReplacement(ItemIcon& icon, const UserItemInfo& item, bool is_duel) {
  const bool has_replacement = item.CountOverRewardItemID > 0 && item.CountOverRewardItemCount > 0;
  if (!has_replacement) return;
  icon.SetCountOverRewardInfo(true, item.CountOverRewardItemID, item.CountOverRewardItemCount);
  const Ref<TwoSideImageRotation> flip = icon.object().Get<TwoSideImageRotation>();
  const bool can_flip = icon.iconType == IconType::Card || (is_duel && icon.iconType == IconType::Avatar);
  if (flip && can_flip && !BattleManager::IsCoop() && item.CountOverRewardItemType != UserItemType::None)
    flip->SetCardCountOverRewardInfo(item.CountOverRewardItemCount);
}

// Shows a reward on the next free icon. In duels, trophies have a separate icon.
void BattleResultPopup::AddReward(const UserItemInfo& item, bool is_event_reward, bool is_duel) {
  if (IconIndex >= static_cast<int>(IconList.size()) || !IsShowBattleZoneResult(item.ItemID)) return;
  const int type = GetItemIconType(item.ItemID);
  if (is_duel && type == 0) return;
  if (is_duel && type == static_cast<int>(IconType::Trophy) && TrophyIcon) {
    ShowTrophies(item);
    return;
  }
  const Ref<ItemIcon> icon = IconList[IconIndex];
  icon->SetIcon(item.ItemID, item.ItemCount, SpriteAlignment::TopLeft, SpriteAlignment::BottomLeft, false, true);
  ShowReplacement(*icon, item, is_duel);
  const Ref<TwoSideImageRotation> flip = is_event_reward ? icon->object().Get<TwoSideImageRotation>() : nullptr;
  if (flip && !BattleManager::IsCoop()) flip->SetEventRewardIcon(true);
  // Card packs from events are opened at once, so they need no free slot.
  const bool packs_need_slot = !is_event_reward && !IsEventMode(Network().BattleZoneType);
  const bool slots_full = User().GetValidCardPackCount() >= UserInfoContents::MAX_CARDPACK_SLOTCOUNT;
  if (icon->iconType == IconType::CardPack && packs_need_slot && slots_full) icon->ShowDisableRecvImage();
  ++IconIndex;
  CoroutineEx::StartWaitThenCallback(
      *this, RewardInterval * static_cast<float>(IconIndex), {icon, [icon] { icon->SetObjectActive(true); }});
}

// In the popup's template, the button is below the first row of rewards. Moves the button up if there are no rewards,
// and down if there are two rows.
void BattleResultPopup::PlaceButton() {
  SceneObject &button = *object().Find("Button"), &rewards = *object().Find("Rewards");
  const Grid& grid = *rewards.Get<Grid>();
  if (IconIndex == 0) {
    button.position = rewards.position;
  } else if (IconIndex > grid.columns) {
    button.position = *button.position - Vector3{0, grid.cell->y + grid.spacing->y, 0};
  }
}

// ---- opening ----

template <class Info>
static Ref<BattleResultPopup> Open(const Info& info, const Ref<SceneObject>& parent) {
  const Ref<BattleResultPopup> popup =
      UIPopupBase::ShowPopup<BattleResultPopup>(PrefabConstData::Find("BattleResultPopup"), POPUP_TYPE::Normal);
  if (!popup) return nullptr;
  if (parent) popup->object().SetParent(*parent);
  popup->SetPopup(info);
  return popup;
}
Ref<BattleResultPopup> BattleResultPopup::ShowBattleResultPopup(
    const BattleMazeResultInfo& info, Ref<SceneObject> parent) {
  return Open(info, parent);
}
Ref<BattleResultPopup> BattleResultPopup::ShowBattleResultPopup(
    const BattlePVPResultInfo& info, Ref<SceneObject> parent) {
  return Open(info, parent);
}

void BattleResultPopup::Reset(const std::map<int, QuestInfoData>& quests) {
  object().position = object().rotation = Vector3();
  object().scale = Vector3{1, 1, 1};
  for (const Ref<ItemIcon>& icon : IconList) icon->SetObjectActive(false);
  IconIndex = 0;
  CompleteQuestInfo.clear();
  for (const auto& [_, quest] : quests) CompleteQuestInfo.push_back(quest);
}

static void ShowPlayer(Picture& picture, int avatar) {
  picture.SetObjectActive(ShowAvatar(picture, avatar, AvatarPictureKind::Battle));
}
static std::string NameOf(const Shared<BattleUserInfo>& user) { return user ? user->NickName : ""; }
static void PlaySoundIfSet(int id) {
  if (id > 0) Sounds().PlaySound(id);
}

// ---- duels ----

static void ShowEffectAt(const std::string& name, const SceneObject& anchor) {
  const Ref<SceneObject> effect =
      PrefabConstData::IsExistPrefabInfo(name) ? PrefabConstData::GetInstancePrefab(name) : nullptr;
  if (!effect) return;
  engine::SetWorldPosition(*effect, engine::WorldPosition(anchor));
  effect->scale = Vector3{1, 1, 1};
}

void BattleResultPopup::ShowWinner(bool player_won) {
  MyWin->SetObjectActive(player_won);
  MyLose->SetObjectActive(!player_won);
  EnemyWin->SetObjectActive(!player_won);
  EnemyLose->SetObjectActive(player_won);
  PlaySoundIfSet(player_won ? PVP_Win_SoundID : Lose_SoundID);
  const Ref<TweenPosition> slide = player_won ? PVP_MyInfoImageTween : PVP_EnemyInfoImageTween;
  if (slide && slide->tw && !PVP_WinEffectPrefabName.empty())
    slide->tw->AlsoOnComplete({this,
        [this, player_won] { ShowEffectAt(PVP_WinEffectPrefabName, (player_won ? MyWin : EnemyWin)->object()); }});
  if (PVP_FlashEffectTransform)
    CoroutineEx::StartWaitThenCallback(*this, FlashDelay, {this, [this, player_won] {
      ShowEffectAt(player_won ? "UI_EndFlash_01" : "UI_EndFlash_02", *PVP_FlashEffectTransform);
    }});
}

void BattleResultPopup::SetPopup(const BattlePVPResultInfo& info) {
  const auto me = Battle().GetMyBattleUserInfo(), other = Battle().GetAnotherBattleUserInfo();
  Reset(info.QuestCompleteInfoList);
  PVP->SetActive(true);
  Maze->SetActive(false);
  COOP->SetActive(false);
  ShowWinner(info.Win);
  ShowPlayer(*MyAvatar, Battle().MyAvatarID);
  ShowPlayer(*EnemyAvatar, Battle().UserAvatarID);
  MyNicName->text = NameOf(me);
  EnemyNicName->text = NameOf(other);
  for (const BattleResultRewardItemInfo& reward : info.RewardItemInfoList)
    AddReward(reward.RewardItemInfo, reward.IsEventReward, /*is_duel=*/true);
  PlaceButton();
  MyGiveup->SetObjectActive(me && me->BattleGiveup);
  EnemyGiveup->SetObjectActive(other && other->BattleGiveup);
  PVP_PerfectCountText->text = ToText(info.PerfectCount);
  ShowQuestCompleteInfo();
}

// ---- mazes and co-op ----

static std::string TimeText(const TimeSpan& time) {
  std::string text;
  if (time.Hours() > 0) text += engine::Format(TBL::Text("Time_Hour"), time.Hours());
  if (time.Minutes() > 0) text += engine::Format(TBL::Text("Time_Min"), time.Minutes());
  if (time.Seconds() > 0) text += engine::Format(TBL::Text("Time_Sec"), time.Seconds());
  return text;
}

void BattleResultPopup::SetMaze(const BattleMazeResultInfo& info) {
  const auto maze = TBL::MAZEMAPDATA_TABLE::FindById(Network().BattleMapID);
  const auto theme = TBL::ThemeOfMaze(Network().BattleMapID);
  MazeName->text = maze ? TBL::Text(maze->MazeName) : "";
  if (theme && !theme->BossImageSmall.empty()) BossImage->sprite = theme->BossImageSmall;
  UseCardCount->text = StringUtil::Goods(info.UseCardCount);
  PlayTime->text = TimeText(info.timesapn);
  MazeWin->SetActive(info.Win);
  BossClear->SetActive(info.Win);
  MazeLose->SetActive(!info.Win);
  PVE_PerfectCountText->text = ToText(info.PerfectCount);
  PlaySoundIfSet(info.Win ? PVE_Win_SoundID : Lose_SoundID);
}

void BattleResultPopup::SetCoop(const BattleMazeResultInfo& info) {
  ShowPlayer(*COOP_MyAvatar, Battle().MyAvatarID);
  ShowPlayer(*COOP_PartnerAvatar, Battle().UserAvatarID);
  COOP_MyNicName->text = NameOf(Battle().GetMyBattleUserInfo());
  COOP_PartnerNicName->text = NameOf(Battle().GetAnotherBattleUserInfo());
  COOP_RoundText->text = ToText(info.COOP_CurrentPlayRound);
  COOP_Clear->SetActive(info.COOP_IsClear);
  COOP_LastRound->SetActive(!info.COOP_IsClear);
  COOP_PerfectCountText->text = ToText(info.PerfectCount);
  PlaySoundIfSet(info.Win ? COOP_Win_SoundID : Lose_SoundID);
}

void BattleResultPopup::SetPopup(const BattleMazeResultInfo& info) {
  Reset(info.QuestCompleteInfoList);
  const bool is_maze = BattleManager::IsMaze(), is_coop = BattleManager::IsCoop();
  PVP->SetActive(false);
  Maze->SetActive(is_maze);
  COOP->SetActive(is_coop);
  if (is_maze) SetMaze(info);
  if (is_coop) SetCoop(info);
  if (is_maze || is_coop)
    for (const UserItemInfo& item : info.itemInfoList) AddReward(item, /*is_event_reward=*/false, /*is_duel=*/false);
  PlaceButton();
  ShowQuestCompleteInfo();
}

// ---- progress of quests ----

// Shows a notice with the player's progress in the next quest of CompleteQuestInfo.
void BattleResultPopup::ShowQuestCompleteInfo() {
  if (!QuestInfo || CompleteQuestInfo.empty() || CurrentShowQuestInfo) return;
  const QuestInfoData quest = CompleteQuestInfo.front();
  CompleteQuestInfo.pop_front();
  const auto row = TBL::QUESTDATA_TABLE::FindById(quest.QuestID);
  CurrentShowQuestInfo = row ? PrefabConstData::Make("QuestCompleteInfo", *QuestInfo) : nullptr;
  if (!CurrentShowQuestInfo) return;
  const Ref<QuestCompleteInfo> notice = CurrentQuestCompleteInfo = CurrentShowQuestInfo->Get<QuestCompleteInfo>();
  if (!notice) return;
  const int done = quest.QuestCompleteCount, required = row->QuestCount;
  notice->QuestDesc->text = engine::Format(TBL::Text(row->QuestInfoID), required);
  ShowFraction(*notice->QuestGauge, *notice->QuestCount, done, required);
  notice->QuestClear->SetObjectActive(done >= required);
  notice->IsLastInfo = CompleteQuestInfo.empty();
}

// When the animation of a notice has ended, shows the next notice. The last notice stays visible.
void BattleResultPopup::OnFixedStep() {
  if (!CurrentQuestCompleteInfo || CurrentQuestCompleteInfo->IsLastInfo || !CurrentQuestCompleteInfo->IsComplete())
    return;
  CurrentShowQuestInfo->Destroy();
  ShowQuestCompleteInfo();
}

// ---- leaving ----

void BattleResultPopup::OnClickClose() {
  if (BattleManager::IsTutorial()) {
    SceneChangeManager::Instance().LoadScene(SceneChangeManager::SceneName_Lobby);
    return;
  }
  NetworkVeltrane::ExitBattleZone();
}

void BattleResultPopup::OnClick_Close() {
  OnClickClose();
  UIPopupBase::OnClick_Close();
}
