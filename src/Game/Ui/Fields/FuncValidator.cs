namespace Rollendra.Game.Ui;

/// <summary>Accepts the texts that a function accepts.</summary>
public sealed class FuncValidator : Validator
{
    public Func<string, bool> Func = static _ => true;
    public string Message = "";

    public override ValidationResult Validate(string text) => new(Func(text), Message);
}
