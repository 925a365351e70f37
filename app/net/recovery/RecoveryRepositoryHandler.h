// What data services keep on the device until their flow is done, a text each.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace App {

struct RecoveryRepository {
    struct Data {
        std::string Key, Value;
    };
    std::vector<Data> DataList;
};

class RecoveryRepositoryHandler {
public:
    RecoveryRepositoryHandler();

    std::string GetSavedData(std::string_view key); // empty when there is none
    void SetSavedData(std::string_view key, std::string value);
    void ClearSavedData(std::string_view key);

private:
    std::vector<RecoveryRepository::Data>::iterator Find(std::string_view key);
    void Save() const;

    RecoveryRepository _repository;
};

}
