namespace Rollendra.Game.Ui;

/// <param name="Message">Why the text is refused.</param>
public readonly record struct ValidationResult(bool Valid, string Message = "");

/// <summary>Decides whether what is typed into an input box counts.</summary>
public abstract class Validator : Component
{
    public abstract ValidationResult Validate(string text);
}
