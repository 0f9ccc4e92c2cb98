#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/core/World.h"
#include "game/core/GameConstant.h"
#include "game/core/save/GameDataBase.h"

/// What is behind a prize key: a slime skin or a wing, by number.
struct GotchaPrize {
	bool isWing = false;
	int number = 0;

	static std::optional<GotchaPrize> Of(const std::string& itemKey);
};

/// What the prize machine holds and what it costs: "Config/GotchaConfig".
class GotchaDataSo : public DataAsset {
	DATA_ASSET(GotchaDataSo, DataAsset)

public:
	static const GotchaDataSo* Instance() { return &OneAsset<GotchaDataSo>("Config/GotchaConfig"); }

	CLASS_ENUM(GotchaPoolType, GotchaPool1, GotchaPool2, GotchaPoolExtra)
	struct GotchaItemData {
		std::string itemKey; // "skin108" or "wing8"
		int weight = 0;
		FIELDS(itemKey, weight)
	};
	struct ExchangeData {
		GameConstant::ResType fromResType = GameConstant::ResType::Token;
		int fromResNum = 0;
		GameConstant::ResType toResType = GameConstant::ResType::Coin;
		int toResNum = 0;
		FIELDS(fromResType, fromResNum, toResType, toResNum)
	};

	std::vector<GotchaItemData> itemDataList, vipItemDataList, itemDataList2; // pool 1, the extra pool, pool 2
	int gotchaPrice = 0, vipGotchaPrice = 0; // tokens for a draw; the second in the extra pool
	std::vector<ExchangeData> exchangeDataList; // as the panel shows them
	FIELDS(itemDataList, vipItemDataList, itemDataList2, gotchaPrice, vipGotchaPrice, exchangeDataList)

	const std::vector<GotchaItemData>& PoolOf(GotchaPoolType pool) const;
	int PriceOf(GotchaPoolType pool) const { return pool == GotchaPoolType::GotchaPoolExtra ? vipGotchaPrice : gotchaPrice; }

private:
	void OnLoad() override;
};

/// The prizes that were won; each can be won once.
struct GotchaGameData : GameDataBase<GotchaGameData> {
	static constexpr const char* Key = "GotchaGameData";
	using Pool = GotchaDataSo::GotchaPoolType;

	std::vector<std::string> unlockedGotchaList; // in the order in which they were won
	FIELDS(unlockedGotchaList)

	struct GotchaStatusData {
		std::string itemKey;
		int weight = 0;
		bool isGet = false;
	};
	/// The pool as its panel shows it.
	std::vector<GotchaStatusData> GetGotchaList(Pool pool) const;
	/// Draws among what is left, by weight; empty when nothing is. The prize is won by UnlockGotcha.
	std::string ChooseGotcha(Pool pool) const;
	/// Wins a prize: its skin or wing is the player's now. Nothing happens for one that is won or in no pool.
	void UnlockGotcha(const std::string& itemKey);
	/// Marks as won what the player got in another way.
	void UnlockOnly(const std::string& itemKey);

private:
	bool MarkWon(const std::string& itemKey);
};
