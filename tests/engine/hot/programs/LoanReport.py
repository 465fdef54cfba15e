from decimal import ROUND_HALF_UP, Decimal, getcontext

getcontext().rounding = ROUND_HALF_UP
CENT = Decimal("0.01")

for name, debt, yearly, months in [("bicycle", "899.99", "0.079", 6), ("house", "1250000", "0.0325", 14)]:
    debt, yearly = Decimal(debt), Decimal(yearly)
    rate = yearly / 12
    growth = (1 + rate) ** months
    payment, left, cost = (debt * rate * growth / (growth - 1)).quantize(CENT), debt, Decimal("12.50")
    print(f"== {name.upper()}: {debt:,.0f} at {yearly * 100:.2f} % ".ljust(60, "="))
    for month in range(1, months + 1):
        interest = (left * rate).quantize(CENT)
        left -= min(left, left if month == months else payment - interest)
        cost += interest
        print(f" {month:02} |{left:14,.2f} |{interest:12,.2f} |{left / debt:6.1%} | {'#' * int(left / debt * 16)}")
    print(f"monthly {payment}, cost {cost}, growth {growth:.20f}")
