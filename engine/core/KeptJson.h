#pragma once
#include <string>
#include <vector>

/// The JSON objects that belong to a file which the game writes again and again: none at the first start, else one. A file that
/// is damaged or that the disk doesn't give is renamed to PATH.unread1, .unread2... As soon as a start can read it, it is back in
/// its place and comes first, before the one that was written meanwhile (now PATH.replaced1...): the caller joins them and
/// writes.
std::vector<std::string> ReadKeptJson(const std::string& path);
