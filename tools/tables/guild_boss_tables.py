"""The boss that all guilds fight for a day: its levels, and what the own damage of a day pays."""
from common import write_sheet
from progression import fine, scale
from worth import reward

LEVELS, TARGETS = 25, 12
# of a ship for which the level is fair; attack and defence grow with it. A fight brings 60 times the ship's damage
# (bosslab --guild): the server reckons the other members with that.
HEALTH, ATTACK, DEFENCE, LEAST = 100, 1.55, 7.4, 0.1
KINDS = ["BlueprintChest1", "ShipOrb", "Gems"]
KEYS = (5, 8, 11)                                   # targets that pay an Advanced Key


def write():
    health = [fine(HEALTH * scale(2 + 0.55 * n)) for n in range(LEVELS)]
    write_sheet("GuildsBossFightConfig_BossIds", ["boss_mod_id", "boss_id"], [[0, "Boss3"]])
    write_sheet("GuildsBossFightConfig_LevelBoss", ["level", "max_health", "base_atk", "base_def", "min_damage"],
                [[n, health[n], ATTACK, DEFENCE, LEAST] for n in range(LEVELS)])
    write_sheet("GuildsBossFightConfig_PersonalRewards", ["milestone_level", "milestone_rewards", "target_dmg"],
                [[k, [("Resource", "ChestAdvancedKey", 1) if k in KEYS else reward(KINDS[k % 3], 5 + k)],
                  sum(health[:2 * k + 1])] for k in range(TARGETS)])
