"""Rules for the merchant."""
from content import rule

PLACES, LEAST = 6, 2                                     # of a block; another one must be left when new goods come


@rule
def the_merchant_has_goods_for_every_place(content):
    sheet = "OffersConfig_MerchantOffers"
    for block, rows in content.groups(sheet, "type").items():
        for place in range(PLACES):
            here = [row for row in rows if row.num("offer_slot") == place]
            if len({row["variant_id"] for row in here}) < max(LEAST, len(here)):
                yield f"sheets/{sheet}.csv: block {block}, place {place}: two or more goods, each with its own number"
            for row in here:
                if (row["offer_id"] == "EMPTY") != (place == 0):
                    yield row.fault("offer_id", "the first place costs a film, the others money")
                if not 1 <= len(row.list("rewards")) <= 3:
                    yield row.fault("rewards", "a card has room for three")
    if len(content.groups(sheet, "type")) != 3:
        yield f"sheets/{sheet}.csv: goods for a day, a week and a month"
