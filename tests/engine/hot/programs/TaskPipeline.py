def steps(n):
    return 0 if n <= 1 else 1 + steps(n // 2 if n % 2 == 0 else 3 * n + 1)


for order in range(1, 13):
    if order == 7:
        print("order 7 was given up")
    elif order % 4 == 3:
        print(f"order {order} is unreachable")
    else:
        print(f"order {order} costs {steps(order * 37 % 100)}")
print(sum(min(order % 4, 2) for order in range(1, 13) if order != 7), "retries, 3 connections")
