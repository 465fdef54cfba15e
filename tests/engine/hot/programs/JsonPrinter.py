import json

for document in [
    r"""{"name": "Zo\u00eb \"Z\" 😀\n\u0001", "Scores": [1, -2.5, 1.5e-7, 0.30000000000000004, 9007199254740993],
         "bag": {"open": true, "items": [], "owner": null, "a\/b": {}}}""",
    "[1 2]",
    "[1.2.3]",
    '"open',
]:
    try:
        print(json.dumps(json.loads(document), indent=2, sort_keys=True))
    except ValueError:
        print("no JSON:", document)
