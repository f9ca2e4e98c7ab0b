namespace Rollendra.Game.Ui;

/// <param name="Message">Why the text is refused.</param>
public readonly record struct ValidationResult(bool Valid, string Message = "");

/// <summary>Decides whether a text that was typed into an input box is accepted.</summary>
public abstract class Validator : Component
{
    public abstract ValidationResult Validate(string text);
}
