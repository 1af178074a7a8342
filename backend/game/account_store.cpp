#include "backend/game/account_store.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <algorithm>
#include <array>
#include <bit>
#include <span>

#include <fmt/format.h>

#include "engine/engine.h"
#include "engine/files.h"

RECORD(backend::Item, id, count)
RECORD(backend::Card, id, level, count)
RECORD(backend::CardPack, id, player_class, opened, ready, reserved)
RECORD(backend::Deck, name, cards)
RECORD(backend::Ticket, id, count, most, refill)
RECORD(backend::MasteryDeck, name, points, levels)
RECORD(backend::Mail, id, sender, title, body, sent, ends, read, items)
RECORD(backend::Emoticon, id, slot, since)
RECORD(backend::Quest, id, state, count)
RECORD(backend::DailyReward, id, taken, next)
RECORD(backend::Quests, slots, daily, pack, changes, additions, reset)
RECORD(backend::SubMission, id, count, rewarded)
RECORD(backend::Missions, chapter, id, subs, all_clear)
RECORD(backend::Attendance, id, day, rewarded)
RECORD(backend::PassTier, tier, paid, free)
RECORD(backend::BonusOffer, sequence, random, bought)
RECORD(backend::Shop, bonus, rotations, until, packages)
RECORD(backend::Setting, type, on)
RECORD(backend::MazeClear, theme, maze)
RECORD(backend::Account, uaid, uid, credentials, nickname, push_token, inviter, created, level, player_class,
    previous_class, tutorial, terms, favourite, avatar, deck, mastery_deck, items, cards, packs, decks, masteries,
    tickets, avatars, emoticons, mails, quests, missions, attendance, class_rewards, pass, settings, mazes, shop, ads,
    maze_theme, maze_changes, maze_charges, last_day, days_away, friends, invite_rewards)
RECORD(backend::AccountStore::Content, last_uaid, accounts)

namespace backend {

static std::string Hex(std::span<const unsigned char> bytes) {
  std::string text;
  for (const unsigned char byte : bytes) text += fmt::format("{:02x}", byte);
  return text;
}

template <size_t Count>
static std::array<unsigned char, Count> RandomBytes() {
  std::array<unsigned char, Count> bytes;
  if (RAND_bytes(bytes.data(), Count) != 1) throw std::runtime_error("no random numbers");
  return bytes;
}

std::string RandomToken() { return Hex(RandomBytes<24>()); }

int RandomNumber() { return (std::bit_cast<int>(RandomBytes<4>()) & 0x7FFFFFFF) | 1; }

std::string AccountStore::Mark(const std::string& credential) {
  std::array<unsigned char, EVP_MAX_MD_SIZE> digest;
  unsigned size = 0;
  if (!EVP_Digest(credential.data(), credential.size(), digest.data(), &size, EVP_sha256(), nullptr))
    throw std::runtime_error("no digest");
  return Hex({digest.data(), size});
}

AccountStore::AccountStore(std::string file) : file_(std::move(file)) {
  if (const auto text = engine::ReadFile(file_)) content_ = engine::FromJson<Content>(*text);
}

Shared<Account> AccountStore::Find(int uaid) const {
  for (const auto& account : content_.accounts)
    if (account->uaid == uaid) return account;
  return nullptr;
}

Shared<Account> AccountStore::FindBy(const std::string& credential) const {
  const std::string mark = Mark(credential);
  for (const auto& account : content_.accounts)
    if (std::ranges::count(account->credentials, mark)) return account;
  return nullptr;
}

Shared<Account> AccountStore::FindByUid(const std::string& uid) const {
  for (const auto& account : content_.accounts)
    if (account->uid == uid) return account;
  return nullptr;
}

Shared<Account> AccountStore::Create() {
  const Shared<Account> account = std::make_shared<Account>();
  account->uaid = ++content_.last_uaid;
  account->uid = fmt::format("Q{:07}", account->uaid);
  content_.accounts.push_back(account);
  Changed();
  return account;
}

void AccountStore::Drop(const Account& account) {
  std::erase_if(content_.accounts, [&](const auto& one) { return one.get() == &account; });
  Changed();
}

void AccountStore::Save() {
  if (!changed_) return;
  engine::ReplaceFile(file_, engine::ToJson(content_));
  changed_ = false;
}

}  // namespace backend
