#pragma once
#include <unordered_map>

#include "core/singleton.h"
#include "protocol/packet.h"

enum class UserItemType;
struct CardPackBundleInfo;
struct RewardCardInfo;
struct UserItemInfo;

namespace NetworkVeltrane {

struct ItemInfo_CountOver;
struct st_cardpack_info;

// Calls the handler of each packet. A handler is a function that takes the message. The file that defines a handler
// also registers it:
//
//   static void OnReLogin(const S2C_ReLogin& order) { ... }
//   void PacketHandler::AddLoginHandlers() { AddAction(OnLoginResponse, OnReLogin, ...); }
//
// The message is only valid during the call. To keep it longer, a handler takes a Shared<const S2C_ReLogin> instead.
class PacketHandler : public Singleton<PacketHandler> {
 public:
  void InitHandler();
  void RemoveAllAction() { ActionMap.clear(); }

  template <class... Handlers>
  void AddAction(Handlers... handlers) {
    (Add(handlers, false), ...);
  }
  // For messages that the game can't continue without. The client disconnects if such a message is damaged, or if it
  // doesn't arrive within the time limit that SessionManager::StartAnswerTimeout has set.
  template <class... Handlers>
  void AddAwaitedAction(Handlers... handlers) {
    ((Add(handlers, false).awaited = true), ...);
  }
  // Like AddAwaitedAction, but the packets that follow such a message are only handled in the next frame. By then, the
  // game's objects have reacted to the message.
  template <class... Handlers>
  void AddFrameEndingAction(Handlers... handlers) {
    ((Add(handlers, true).awaited = true), ...);
  }
  // Sets the callback that runs after the handler of this message. Replaces the previous callback, if any.
  template <class Message>
  void SetAddPacketFunc(Action<const Message&> callback) {
    PacketInfo& info = ActionMap.at(PacketId<Message>);
    info.after_handler = [callback](const Packet& packet) { callback(*packet.Read<Message>()); };
  }

  // Returns false if the packet has no handler, or if its body is damaged. Damaged messages never reach their handler.
  bool DoAction(const Packet& packet) const;
  // Whether the packets that follow this one must wait for the next frame (see AddFrameEndingAction).
  bool IsRequiredPacket(std::uint16_t id) const { return ActionMap.contains(id) && ActionMap.at(id).ends_frame; }
  // These functions return the low and the high byte of a packet's id, or 0 if the packet has no handler.
  int GetPacketMainCMD(std::uint16_t id) const { return ActionMap.contains(id) ? id & 0xFF : 0; }
  int GetPacketSubCMD(std::uint16_t id) const { return ActionMap.contains(id) ? id >> 8 : 0; }

  static UserItemType GetItemType(int item_id);  // None if the item is unknown
  // Each of these functions adds a reward to the list. If the player can't use the reward, such as an avatar that the
  // player already has, the new entry also contains what the server gives instead, such as gold.
  static void AddCountOverItemInfo(const ItemInfo_CountOver& reward, List<UserItemInfo>& item_list);
  static void AddCountOverCardInfo(const ItemInfo_CountOver& reward, List<RewardCardInfo>& card_list);

  // Opens the card packs one after the other, then calls back.
  static Routine ConsecutiveCardPack(List<CardPackBundleInfo> list, Action<> callback);
  static void UpdateCardPackSlot(const st_cardpack_info& slot);  // ignores a slot that the player does not have

 private:
  struct PacketInfo {
    std::function<bool(const Packet&)> handler;
    std::function<void(const Packet&)> after_handler;
    bool ends_frame = false, awaited = false;  // see AddFrameEndingAction and AddAwaitedAction
  };

  template <class Message>
  PacketInfo& Add(void (*handler)(Shared<const Message>), bool ends_frame) {
    const auto run = [handler](const Packet& packet) {
      auto message = packet.Read<Message>();
      if (!message) return false;
      handler(std::move(message));
      return true;
    };
    return ActionMap[PacketId<Message>] = {run, nullptr, ends_frame};
  }
  template <class Message>
  PacketInfo& Add(void (*handler)(const Message&), bool ends_frame) {
    const auto run = [handler](const Packet& packet) {
      const auto message = packet.Read<Message>();
      if (!message) return false;
      handler(*message);
      return true;
    };
    return ActionMap[PacketId<Message>] = {run, nullptr, ends_frame};
  }

  void AddClockHandlers();
  void AddLoginHandlers();
  void AddLoadingHandlers();
  void AddAccountHandlers();
  void AddNoticeHandlers();
  void AddMatchingHandlers();
  void AddBattleHandlers();
  void AddFightHandlers();
  void AddProfileHandlers();
  void AddCollectionHandlers();
  void AddCardPackHandlers();
  void AddShopHandlers();
  void AddQuestHandlers();
  void AddSeasonHandlers();
  void AddModeHandlers();
  void AddMissionHandlers();
  void AddInviteHandlers();
  void AddMailHandlers();
  void AddRankingHandlers();

  std::unordered_map<std::uint16_t, PacketInfo> ActionMap;
};

}  // namespace NetworkVeltrane
