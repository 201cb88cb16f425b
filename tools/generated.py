"""What the generators share."""
import os


def write_if_changed(path, text):
    """Leaves a file alone that would not change, so that nothing is compiled for it."""
    if not os.path.exists(path) or open(path, encoding="utf-8").read() != text:
        os.makedirs(os.path.dirname(path), exist_ok=True)
        with open(path, "w", encoding="utf-8") as file:
            file.write(text)


def remove_gone(folder, ending, names):
    """Takes away what was made for others than these, which would still be found, and answers their names."""
    made = {file.removesuffix(ending) for file in os.listdir(folder) if file.endswith(ending)}
    for name in made - set(names):
        os.remove(os.path.join(folder, name + ending))
    return made - set(names)
