#pragma once
// Screens that still have to be built, with what the rest of the game calls of them. Their openers are complete: they
// say in the log that there is no such page until the content has its template. Whoever builds one moves its class to
// a file of its own.
#include "account/user_info_manager.h"
#include "account/user_item_info.h"
#include "progression/event_mode_manager.h"
#include "protocol/enums.h"
#include "ui/page_ui.h"
#include "ui/ui_popup_base.h"

class LobbyCardPackSlot;
struct AvatarDataInfo;
struct BattleRecordInfoData;
struct ProfileDataInfo;
struct SeasonPassRewardInfo;

enum class DeckType { None, Card, Mastery };
enum class GameOptionTab { None, Game, Push, Auth };

struct SeasonOpenData {
  bool join = false;  // the player took part in the season that ended
  int PrevClassID = 0, PrevTrophy = 0, NowClassID = 0, NowTroph = 0, SeasonID = 0;
  std::int64_t time = 0;
};

// ---- pages ----------------------------------------------------------------------

class EventModePanel : public Component {
 public:
  void RefreshEventModeUI() {}
  void RefreshEventModeTicketInfo() {}
  Vector3 GetEventModeItemPosition(EventModeType) const { return engine::WorldPosition(object()); }
};

class Maze : public PageUI {
 public:
  void SelectFirstSlot() {}
  Vector3 GetRewardEffectPosition() const { return engine::WorldPosition(object()); }
};

class SeasonPassUI : public PageUI {
 public:
  void SetSesonPass(const List<Shared<SeasonPassRewardInfo>>&) {}
};

class ClassProgressUI : public PageUI {
 public:
  void InitializeUI() {}
};

class CooperationUI : public PageUI {
 public:
  void RefreshUI(bool) {}
  void SetCreateFriendlyMatchingRoomID(int) {}
  void SetFriendlyMatchingExit() {}
  void SetFriendlyMatchingComplete() {}
  void ShowCooperationMatchingUI(BattleZoneType) {}
  Vector3 GetRewardEffectPosition() const { return engine::WorldPosition(object()); }
};

class Mastery : public PageUI {
 public:
  void Refresh() {}
};

class BattleRecordUI : public PageUI {
 public:
  void SetBattleRecord(const List<Shared<BattleRecordInfoData>>&) {}
};

class AvatarUI : public PageUI {
 public:
  void SetAvatarUI(Shared<AvatarDataInfo>) {}
};

class RankingUI : public PageUI {
 public:
  void SetRankingUI(bool) {}
};

class GuideMissionUI : public PageUI {};

class EventModeUI : public PageUI {
 public:
  void SetEventModeInfo(int) {}
  void RefreshTicketInfo() {}
};

class DeathMatchEventModeUI : public PageUI {
 public:
  void SetEventModeInfo(int) {}
  void RefreshTicketInfo() {}
  void ShowDeathMatchMatchingUI(BattleZoneType) {}
  Vector3 GetRewardEffectPosition() const { return engine::WorldPosition(object()); }
};

class InviteFriendUI : public PageUI {
 public:
  void SetInviteFriend() {}
};

// ---- what lies over them ----------------------------------------------------------

class CardPackOpenPopup : public PageUI {
 public:
  void SetPopup(int, const List<UserItemInfo>&, Action<>) {}
};

class RewardUI : public PageUI {
 public:
  void SetRewardItem(const List<UserItemInfo>&, Vector3, Action<>) {}
  void SetRewardItem(const List<UserItemInfo>&, const List<Vector3>&, Action<>) {}
};

class CardLevelUpUI : public PageUI {
 public:
  void SetCard(int, int, int, int) {}
};

class SeasonOpenPopup : public PageUI {
 public:
  void SetSeasonOpenPopup(bool, int, int, int, int, int) {}
};

// ---- windows --------------------------------------------------------------------

class CreateNicknamePopup : public UIPopupBase {
 public:
  static Ref<CreateNicknamePopup> ShowCreateNicknamePopup();
};

class NickNameChangePopup : public UIPopupBase {
 public:
  static Ref<NickNameChangePopup> ShowNickNameChangePopup();
};

class DeckNameChangePopup : public UIPopupBase {
 public:
  static Ref<DeckNameChangePopup> ShowDeckNameChangePopup(DeckType);
};

class ProfilePopup : public UIPopupBase {
 public:
  static Ref<ProfilePopup> ShowProfilePopup(Shared<ProfileDataInfo>);
};

class QuestUI : public UIPopupBase {
 public:
  bool QuestPointAction = false;
  Ref<SceneObject> QuestPoint_ParticleEnd;

  static Ref<QuestUI> ShowQuestUIPopup();
  void RefreshQuestUI() {}
  void QuestPointUpdate(int) {}
};

class MailUI : public UIPopupBase {
 public:
  static Ref<MailUI> ShowMailUI();
};

class GameOption : public UIPopupBase {
 public:
  bool IsShow = false;

  static Ref<GameOption> ShowGameOptionUI(GameOptionTab);
  void RefreshUI() {}
  void ShowMessage(const std::string&, Action<>) {}
  void RecvCouponUseResult(int) {}
};

class ClassLevelUpPopup : public UIPopupBase {
 public:
  static Ref<ClassLevelUpPopup> ShowClassLevelUpPopup(int Class);
};

class CardPackPopup : public UIPopupBase {
 public:
  static Ref<CardPackPopup> ShowCardPackPopup(Ref<LobbyCardPackSlot>);
  static Ref<CardPackPopup> GetPopup();
  void UpdateCardPack() {}
};

// Without a question of its own it goes to the shop at once.
class SendShopBuyGameMoneyPopup {
 public:
  static void ShowSendShopBuyGameMoneyPopup(UserItemType itemType, bool lack, Action<> ok);
};

class NewCardInfoPopup : public UIPopupBase {
 public:
  Ref<Button> LevelupOnBtn;
};
