using System.Globalization;

namespace Rollendra.Game.Ui;

/// <summary>Lets an input box edit a number.</summary>
public sealed class InputBox<T> : IUiBinding<T>, IOwnedBinding where T : struct, IFormattable
{
    private readonly InputBox box;
    private readonly Func<string?, T?> parse;

    internal InputBox(InputBox box, Func<string?, T?> parse, string errorMessage)
    {
        this.box = box;
        this.parse = parse;
        var validator = box.AddValidator<FuncValidator>();
        validator.Func = text => parse(text) != null;
        validator.Message = errorMessage;

        // The validator only shows the error. ForNumbers() lets the box keep its last value while the text isn't a number.
        box.ForNumbers(validator.Func);
        box.OnValueChanged += _ => OnValueChanged?.Invoke(Value);
    }

    public event Action<T>? OnValueChanged;

    public EngineObject Owner => box;

    /// <summary>Setting the number that is already shown doesn't change the text. Otherwise, "1." would become "1" while typing.</summary>
    public T Value
    {
        get => parse(box.Value) ?? default;
        set
        {
            var showsThisNumber = (box.IsValid || box.Field.HasKeyboard) && value.Equals(parse(box.Value));
            if (!showsThisNumber) box.Value = value.ToString(null, CultureInfo.InvariantCulture);
        }
    }
}
