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
        box.ForNumbers(validator.Func).OnValueChanged += _ => OnValueChanged?.Invoke(Value);
    }

    public event Action<T>? OnValueChanged;

    public EngineObject Owner => box;

    /// <summary>Setting the number that the text already means leaves the text alone, so that a typed "1." isn't replaced by "1".</summary>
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
