namespace Rollendra.Game.Ui;

/// <summary>Accepts a text if a function returns true for it.</summary>
public sealed class FuncValidator : Validator
{
    public Func<string, bool> Func = static _ => true;
    public string Message = "";

    public override ValidationResult Validate(string text) => new(Func(text), Message);
}
