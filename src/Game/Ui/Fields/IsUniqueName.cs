namespace Rollendra.Game.Ui;

/// <summary>Refuses names that are already in use, ignoring case.</summary>
public sealed class IsUniqueName : Validator
{
    public IEnumerable<string> usedNames = [];

    public override ValidationResult Validate(string text) =>
        new(!usedNames.Contains(text, NameComparer.Instance), "Name is taken");
}
