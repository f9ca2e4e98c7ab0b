namespace Rollendra.Game.Scripting;

/// <summary>Converts the values of a data link between sockets of different types. Implementations are stateless.</summary>
public interface IConvertor
{
    Type FromType { get; }
    Type ToType { get; }

    /// <param name="toType">Type of the input socket. It may be derived from <see cref="ToType"/>.</param>
    object? Convert(object? value, Type toType);
}

/// <summary>A convertor whose types are known at compile time.</summary>
public interface IGenericConvertor<in From, out To> : IConvertor
{
    To? Convert(From? value, Type toType);
}

/// <summary>Base class of convertors. If a value isn't of the type From, <c>default(From)</c> is converted instead.</summary>
public abstract class BaseConvertor<From, To> : IGenericConvertor<From, To>
{
    public Type FromType => typeof(From);
    public Type ToType => typeof(To);

    public object? Convert(object? value, Type toType) => Convert(value is From typed ? typed : default, toType);

    public abstract To? Convert(From? value, Type toType);

    /// <summary>Returns the value. Throws if it's null or a destroyed object.</summary>
    private protected static T RequireAlive<T>(T? value) where T : EngineObject =>
        value is { IsAlive: true } ? value : throw new InvalidOperationException("A link that has to convert an object carries none.");
}

/// <summary>Finds another component on the same object.</summary>
public sealed class ComponentToComponentConvertor : BaseConvertor<Component, Component>
{
    public override Component? Convert(Component? value, Type toType) => RequireAlive(value).SceneObject.GetComponent(toType);
}

public sealed class ComponentToObjectConvertor : BaseConvertor<Component, SceneObject>
{
    public override SceneObject Convert(Component? value, Type toType) => RequireAlive(value).SceneObject;
}

public sealed class ObjectToComponentConvertor : BaseConvertor<SceneObject, Component>
{
    public override Component? Convert(SceneObject? value, Type toType) => RequireAlive(value).GetComponent(toType);
}

/// <summary>Rounds towards zero. Numbers out of range are clamped, and NaN becomes 0.</summary>
public sealed class FloatToIntConvertor : BaseConvertor<float, int>
{
    public override int Convert(float value, Type toType) => (int)value;
}

/// <summary>Converts to the nearest float, since large numbers can't be represented exactly.</summary>
public sealed class IntToFloatConvertor : BaseConvertor<int, float>
{
    public override float Convert(int value, Type toType) => value;
}
