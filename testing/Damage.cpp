#include "testing/Damage.h"

#include <cstdlib>
#include <random>

namespace Testing {

unsigned DamageRounds(unsigned usual) {
    const char* rounds = std::getenv("VESK_DAMAGE_ROUNDS");
    return rounds ? std::stoul(rounds) : usual;
}

std::string Damaged(std::string bytes, unsigned seed) {
    std::mt19937 random(seed);
    for (unsigned wounds = 1 + random() % 8; wounds > 0 && !bytes.empty(); --wounds) {
        const size_t at = random() % bytes.size();
        const size_t length = std::min<size_t>(1 + random() % 4, bytes.size() - at);
        const unsigned kind = random() % 64;
        if (kind == 0)
            bytes.resize(at);
        else if (kind < 16)
            bytes.replace(at, length, length, kind % 2 ? '\xFF' : '\0');
        else if (kind < 40)
            bytes[at] ^= static_cast<char>(1 << random() % 8);
        else
            bytes[at] = static_cast<char>(random());
    }
    return bytes;
}

} // namespace Testing
