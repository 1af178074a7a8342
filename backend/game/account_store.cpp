#include "backend/game/account_store.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <algorithm>
#include <array>
#include <bit>
#include <charconv>
#include <filesystem>
#include <span>

#include <fmt/format.h>

#include "engine/engine.h"
#include "engine/files.h"
#include "engine/unicode.h"

RECORD(backend::Item, id, count)
RECORD(backend::IdAndNumber, id, number)
RECORD(backend::Card, id, level, count)
RECORD(backend::CardPack, id, player_class, unpacking_start, ready_at, earliest_start)
RECORD(backend::Deck, name, cards)
RECORD(backend::Ticket, id, count, daily_count, next_refill)
RECORD(backend::MasteryDeck, name, points, levels)
RECORD(backend::Mail, id, sender, title, body, sent_at, expires_at, is_read, items)
RECORD(backend::Emoticon, id, slot, received_at)
RECORD(backend::Quest, id, state, count)
RECORD(backend::DailyReward, id, taken_at, next_reward_at)
RECORD(backend::Quests, slots, daily, offered_pack, changes_today, additions_today, next_renewal, uncounted_packs)
RECORD(backend::SubMission, id, count, rewarded)
RECORD(backend::GuideMission, chapter, id, subs, all_clear)
RECORD(backend::Attendance, id, day, rewarded_at)
RECORD(backend::PassTier, tier, took_paid_reward, took_free_reward)
RECORD(backend::BonusOffer, sequence_id, random_id, bought)
RECORD(backend::PackageOffer, type, row_id, until)
RECORD(backend::Shop, bonus, rotations, until, bought_packages, offers, shown_offer, package_rotations)
RECORD(backend::Setting, type, is_on)
RECORD(backend::MazeClear, theme, highest_stage)
RECORD(backend::Fighter, uaid, name, avatar, level, trophies, trophy_change, deck, levels, perfect_round_count)
RECORD(backend::PastBattle, time, type, rounds, stage_or_opponent, won, own, other)
RECORD(backend::Duels, fights, wins)
RECORD(backend::Badge, id, season_rank)
RECORD(backend::Feats, history, duels, season_duels, maze_plays, best_coop_round, exchangeable_coop_rounds,
    event_progress, trials, bonus_event_start, bonus_item_count, badges, spent_ticket)
RECORD(backend::PastSeason, id, rank, trophies, player_class, duels, earlier_jewels, settled, has_bought_pass)
RECORD(backend::Standing, trophies, trophies_at_midnight, changed_at, best_rank, best_trophies, past_season)
RECORD(backend::Invited, friends, taken_rewards, best_class, last_join, last_rewarded_join)
RECORD(backend::Account, uaid, uid, credentials, nickname, push_token, inviter, created_at, level, player_class,
    previous_class, tutorial, has_accepted_terms, favourite, avatar, deck, mastery_deck, items, cards, packs, decks,
    masteries, tickets, avatars, emoticons, mails, last_mail, quests, guide_mission, attendance, class_rewards, pass,
    settings, mazes, shop, packs_opened_by_ads, maze_theme, maze_changes_left, extra_maze_changes_left, last_day,
    days_away, feats, standing, invited, coupons)

// In the account files of earlier builds, many members have other names. Such a file is recognised by this member,
// which is now called `created_at`.
struct OldAccount {
  std::optional<std::int64_t> created;
};
RECORD(OldAccount, created)

namespace backend {

static std::string ToHex(std::span<const unsigned char> bytes) {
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

std::string RandomToken() { return ToHex(RandomBytes<24>()); }

// Clears the sign bit, and sets the lowest bit, so that the result is always positive.
int RandomNumber() { return (std::bit_cast<int>(RandomBytes<4>()) & 0x7FFFFFFF) | 1; }

std::string AccountStore::HashOf(const std::string& credential) {
  std::array<unsigned char, EVP_MAX_MD_SIZE> digest;
  unsigned size = 0;
  if (!EVP_Digest(credential.data(), credential.size(), digest.data(), &size, EVP_sha256(), nullptr))
    throw std::runtime_error("no digest");
  return ToHex({digest.data(), size});
}

// Renames the account file of an earlier build, so that it is kept but not read again.
static void KeepOldFile(const std::string& path) {
  std::string new_path = path + ".old";
  while (std::filesystem::exists(new_path)) new_path += ".old";
  std::filesystem::rename(path, new_path);
  engine::Log(fmt::format("{} is from an earlier build, and can't be read. It was renamed to {}", path, new_path));
}

AccountStore::AccountStore(std::string folder) : folder_(std::move(folder)) {
  std::filesystem::create_directories(folder_);
  for (const auto& file : std::filesystem::directory_iterator(folder_)) {
    const std::string name = file.path().stem();
    // Ignores files whose names are no numbers, such as copies that somebody has made.
    if (file.path().extension() == ".json" && name.find_first_not_of("0123456789") == name.npos)
      committed_[std::stoi(name)] = engine::ReadFile(file.path()).value();
  }
  for (auto& [uaid, text] : committed_) try {
      if (text.empty()) continue;  // the account was deleted
      if (engine::FromJson<OldAccount>(text).created) {
        KeepOldFile(PathOf(uaid));
        text.clear();  // from now on, it counts as a deleted account, so its uaid is not used again
        unsaved_.insert(uaid);
        continue;
      }
      accounts_.push_back(std::make_shared<Account>(engine::FromJson<Account>(text)));
      if (const int stored_uaid = accounts_.back()->uaid; stored_uaid != uaid)
        throw std::runtime_error(fmt::format("account {} is in it", stored_uaid));
    } catch (const std::exception& fault) {
      throw std::runtime_error(PathOf(uaid) + ": " + fault.what());
    }
}

Shared<Account> AccountStore::Find(int uaid) const {
  const auto found = std::ranges::lower_bound(accounts_, uaid, {}, [](const auto& account) { return account->uaid; });
  return found == accounts_.end() || (*found)->uaid != uaid ? nullptr : *found;
}

Shared<Account> AccountStore::FindByCredential(const std::string& credential) const {
  const std::string hash = HashOf(credential);
  for (const auto& account : accounts_)
    if (std::ranges::count(account->credentials, hash)) return account;
  return nullptr;
}

Shared<Account> AccountStore::FindByUid(const std::string& uid) const {
  int uaid = 0;  // a uid consists of a letter and the uaid, such as Q0001001
  if (!uid.empty()) std::from_chars(uid.data() + 1, uid.data() + uid.size(), uaid);
  const auto account = Find(uaid);
  return account && engine::ToLower(account->uid) == engine::ToLower(uid) ? account : nullptr;
}

Shared<Account> AccountStore::Create() {
  constexpr int FirstUaid = 1001;
  const Shared<Account> account = std::make_shared<Account>();
  account->uaid = committed_.empty() ? FirstUaid : committed_.rbegin()->first + 1;
  account->uid = fmt::format("Q{:07}", account->uaid);
  accounts_.push_back(account);
  committed_[account->uaid];  // adds an empty entry, so that the uaid is not used again after a RollBack
  BeginChange(*account);
  return account;
}

void AccountStore::Delete(const Account& account) {
  const int uaid = account.uaid;
  std::erase_if(accounts_, [uaid](const auto& other) { return other->uaid == uaid; });
  changing_.erase(uaid);
  committed_[uaid].clear();
  unsaved_.insert(uaid);
}

void AccountStore::Commit() {
  for (const int uaid : std::exchange(changing_, {})) {
    const auto account = Find(uaid);
    if (!account) continue;  // BeginChange was called after the account was deleted
    // Players may have sent invalid UTF-8, which would make the file unreadable. The conversion to UTF-32 and back
    // replaces it.
    const std::string text = engine::FromUtf32(engine::ToUtf32(engine::ToJson(*account)));
    std::string& committed = committed_[uaid];
    if (text == committed) continue;
    committed = text;
    unsaved_.insert(uaid);
  }
}

void AccountStore::RollBack() {
  for (const int uaid : std::exchange(changing_, {})) {
    const std::string& text = committed_[uaid];
    if (text.empty())  // the account was created since the last Commit, or was deleted
      std::erase_if(accounts_, [uaid](const auto& account) { return account->uaid == uaid; });
    else
      *Find(uaid) = engine::FromJson<Account>(text);
  }
}

void AccountStore::Save() {
  std::map<std::string, std::string_view> files;
  for (const int uaid : unsaved_) files[PathOf(uaid)] = committed_[uaid];
  const auto failed = engine::ReplaceFiles(files);
  std::erase_if(unsaved_, [&](int uaid) { return !failed.contains(PathOf(uaid)); });
}

std::string AccountStore::PathOf(int uaid) const { return fmt::format("{}/{}.json", folder_, uaid); }

}  // namespace backend
