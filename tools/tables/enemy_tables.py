"""The layouts of enemies, named after their ids: "wasp_frost" and the stronger "wasp_frost_grown" use EnemyWaspFrost."""
import csv

from common import ASSETS, open_csv, write_config


def layout(enemy):
    return "Enemy" + "".join(part[0].upper() + part[1:] for part in enemy.removesuffix("_grown").split("_"))


def write():
    with open_csv(ASSETS / "sheets" / "EnemiesConfig_EnemyBase.csv") as file:
        looks = {row["id"]: {"Template": layout(row["id"])} for row in csv.DictReader(file)}
    for config in ("EnemyVisualConfig", "VoidBreakerEnemyVisualConfig"):
        write_config(config, {"EnemyVisuals": looks})
