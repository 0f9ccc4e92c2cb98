/*
 * Builds the product list from two JSON files of the same shape: the one shipped for the channel
 * and the copy in the data folder. The first Products() call reads both and keeps the result in
 * products_, which Find() searches. Refresh() lays the store's texts over the shipped records,
 * saves them as the new copy and replaces products_. The shipped file thus decides which products
 * there are and in what order, while the copy only changes their texts. A content check compares
 * the shipped lists with ShopTemplate.
 */
#include "game/core/bridge/ProductCatalogue.h"

#include <algorithm>
#include <filesystem>
#include <set>

#include "engine/app/Check.h"
#include "engine/core/Faults.h"
#include "engine/core/File.h"
#include "engine/core/TextRecords.h"
#include "game/core/bridge/NativePort.h"
#include "game/core/util/VTUtils.h"
#include "game/data/tables/EconomyTables.h"

constexpr const char* ByteOrderMark = "\xEF\xBB\xBF";

/// Empty where nothing is kept on disk.
static std::string CopyPath() {
	const std::string& folder = World::Current()->options.dataDir;
	return folder.empty() ? "" : folder + "/ChannelProfile/productInfo.json";
}
// A text that does not parse gives an empty list, at which Refresh() leaves the copy and products_
// as they are.
static TextRecords ReadShipped(const std::string& path) {
	return ReadTextRecords(VTUtils::ReadStreamingAssets(path).value_or("")).value_or(TextRecords());
}

/// Skips what lacks one of the four texts or repeats an identifier.
static std::vector<IapProduct> ProductsOf(TextRecords records) {
	std::vector<IapProduct> products;
	std::set<std::string> seen;
	for (auto& r : records)
		if (r.contains("productId") && r.contains("price") && r.contains("title") && r.contains("description") &&
		    seen.insert(r["productId"]).second)
			products.push_back({r["price"], r["title"], r["productId"], r["description"]});
	return products;
}

const std::vector<IapProduct>& ProductCatalogue::Products() {
	if (products_) return *products_;
	products_ = ProductsOf(ReadShipped(ShippedPath()));
	auto text = TryReadFile(CopyPath());
	if (!text) return *products_;
	auto copy = ProductsOf(ReadTextRecords(*text).value_or(TextRecords()));
	std::error_code ignored;
	// Identifiers are compared in order, so a copy with the same products in another order goes
	// too. An empty copy is not taken even if the shipped list is empty as well.
	if (!copy.empty() && std::ranges::equal(copy, *products_, {}, &IapProduct::productId, &IapProduct::productId))
		products_ = std::move(copy);
	else
		std::filesystem::remove(CopyPath(), ignored);
	return *products_;
}

// The pointer leads into products_, so it too ends with the next Refresh().
const IapProduct* ProductCatalogue::Find(const std::string& productId) {
	auto found = std::ranges::find(Products(), productId, &IapProduct::productId);
	return found == Products().end() ? nullptr : &*found;
}

void ProductCatalogue::Refresh(const std::string& answer) {
	TextRecords records = ReadShipped(ShippedPath());
	if (records.empty()) return;
	auto pieces = TableField::Cut(answer, NativePort::Separator);
	if (pieces.back().empty()) pieces.pop_back(); // behind the last separator
	std::set<std::string_view> seen;
	// Eight pieces make two products, at i = 0 and 4; an unfinished group at the end is left out.
	// The first group of an identifier counts, and one that the shipped list lacks matches no
	// record.
	for (size_t i = 0; i + 4 <= pieces.size(); i += 4) {
		if (!seen.insert(pieces[i]).second) continue;
		for (auto& record : records) {
			if (record["productId"] != pieces[i]) continue;
			record["price"] = pieces[i + 1];
			record["title"] = pieces[i + 2];
			record["description"] = pieces[i + 3];
		}
	}
	std::string path = CopyPath(), text = ByteOrderMark + ToJsonText(records);
	// Writes only when the text differs, byte order mark included. Without a data folder the new
	// texts last only in products_.
	if (!path.empty() && TryReadFile(path) != text) TryReplaceFile(path, text);
	products_ = ProductsOf(std::move(records));
}

/// Every channel sells exactly what the shop's table lists.
static void CheckCatalogue(World&, const std::string& path) {
	TextRecords records = ReadShipped(path);
	auto products = ProductsOf(records);
	auto fault = [&](const std::string& text) { LogFault({.file = path, .text = text, .follows = true}); };
	// ProductsOf() drops faulty records silently, so a shorter list gives them away.
	if (products.size() != records.size()) fault("a product is there twice or lacks one of its four texts");
	for (const IapProduct& product : products)
		if (!ShopTemplate::Tem(product.productId)) fault(product.productId + " is not in ShopTemplate");
	for (auto& row : ShopTemplate::Dic())
		if (!std::ranges::count(products, row->key, &IapProduct::productId)) fault(row->key + " is missing");
}
static const bool checksCatalogues = AddContentCheck("ChannelProfile/", CheckCatalogue);
