#pragma once
#include <memory>

#include "engine/core/Reflect.h"

class Texture;

/// Pictures and records in files of their own. A file that is missing gives false or nothing; other failures throw
/// std::system_error.
namespace TavroUtils {

// ---- Pictures by their full path

/// As a png; false without a picture.
bool SaveTexture(const Texture* texture, const std::string& path);
/// From a png or a jpg.
std::unique_ptr<Texture> GetTexture(const std::string& path);
bool RemoveTexture(const std::string& path);
bool RenameTexture(const std::string& from, const std::string& to);

// ---- The same by a name without ending, beside the saves. A game that keeps no saves keeps none of these either.

bool SaveTextureToPersistent(const Texture* texture, const std::string& name);
std::unique_ptr<Texture> GetTextureFrom(const std::string& name);
bool RemoveTextureToPersistent(const std::string& name);
bool RenameTexturePersistent(const std::string& fromName, const std::string& toName);

// ---- Anything that lists its FIELDS, as XML: an element for each field, whose text is the value as data writes it

std::string Serializer(const FieldList& fields, const void* record);
bool SaveToXml(const std::string& name, const FieldList& fields, const void* record);
bool LoadFromXml(const std::string& name, const FieldList& fields, void* record);

template <class T>
std::string Serializer(const T& record) {
	return Serializer(FieldsOf<T>(), &record);
}
template <class T>
bool SaveToXml(const std::string& name, const T& record) {
	return SaveToXml(name, FieldsOf<T>(), &record);
}
template <class T>
std::optional<T> LoadFromXml(const std::string& name) {
	T record;
	return LoadFromXml(name, FieldsOf<T>(), &record) ? std::optional(record) : std::nullopt;
}

} // namespace TavroUtils
