#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

/// One thing that the store sells. The price is a text to show, with its currency.
struct IapProduct {
	std::string price, title, productId, description;
};

/// The store's products: a list that is shipped for each channel, and a copy of it in the data folder in which the
/// store's own texts stand. A copy that no longer lists exactly the shipped products is thrown away.
class ProductCatalogue {
public:
	explicit ProductCatalogue(std::function<std::string()> channel) : channel_(std::move(channel)) {}

	/// In the order of the file; valid until the next Refresh.
	const std::vector<IapProduct>& Products();
	/// Null when there is none.
	const IapProduct* Find(const std::string& productId);
	/// Takes the store's answer, groups of identifier, price, title and description, into the copy.
	void Refresh(const std::string& answer);

private:
	std::string ShippedPath() const { return "ChannelProfile/" + channel_() + "/productInfo.json"; }

	std::function<std::string()> channel_;
	std::optional<std::vector<IapProduct>> products_; // read at the first use
};
