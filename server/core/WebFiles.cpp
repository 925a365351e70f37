/*
 * Serves a requested path from the first folder that has a regular file for it, and answers 404
 * when none has. Both folder and file are resolved to canonical paths before they are compared, so
 * links and ".." are judged by where they lead. Only .txt files have words replaced; others go out
 * byte for byte.
 */
#include "server/core/WebFiles.h"

#include <filesystem>
#include <fstream>
#include <sstream>

namespace Server {

namespace fs = std::filesystem;

namespace {

// An address may go on behind the file, with what its reader wants to know: /support.txt/p:42/1.0.0
fs::path FileAt(const fs::path& root, const fs::path& address) {
    // Each round drops the last part until something exists. If nothing does, the root comes back,
    // which Get passes over as a directory.
    for (fs::path file = root / address; file != root; file = file.parent_path()) {
        std::error_code error;
        if (fs::path there = fs::canonical(file, error); !error) return there;
    }
    return root;
}

}

WebAnswer WebFiles::Get(const std::string& path, const Words& words) const {
    for (const std::string& folder : _folders) {
        std::error_code error;
        const fs::path root = fs::canonical(folder, error);
        if (error) continue;
        const fs::path file = FileAt(root, fs::path(path).relative_path());
        if (!fs::is_regular_file(file)) continue;
        // Whole path parts are compared, not characters, so /data/web2 does not count as lying
        // below /data/web.
        if (std::mismatch(root.begin(), root.end(), file.begin(), file.end()).first != root.end()) continue;

        std::ifstream stream(file, std::ios::binary);
        if (!stream) return {.status = 503};
        std::stringstream content;
        content << stream.rdbuf();
        WebAnswer answer{.body = std::move(content).str()};
        if (file.extension() != ".txt") {
            answer.type = file.extension() == ".html" ? "text/html; charset=utf-8" : "application/octet-stream";
            return answer;
        }
        for (auto [word, value] : words)
            for (std::size_t at = 0; (at = answer.body.find(word, at)) != std::string::npos; at += value.size())
                answer.body.replace(at, word.size(), value);
        return answer;
    }
    return {.status = 404, .body = "There is no such file.\n"};
}

}
