namespace Rollendra.Game.Ui;

/// <summary>Refuses a name that is in use, in whatever case it is written.</summary>
public sealed class IsUniqueName : Validator
{
    public IEnumerable<string> usedNames = [];

    public override ValidationResult Validate(string text) =>
        new(!usedNames.Contains(text, NameComparer.Instance), "Name is taken");
}
