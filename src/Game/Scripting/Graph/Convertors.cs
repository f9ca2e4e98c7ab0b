namespace Rollendra.Game.Scripting;

/// <summary>Changes a value on its way along a data link whose ends have different types. It keeps no state.</summary>
public interface IConvertor
{
    Type FromType { get; }
    Type ToType { get; }

    /// <param name="toType">The type of the input that gets the value.</param>
    object? Convert(object? value, Type toType);
}

/// <summary>A convertor for callers that know its types at compile time.</summary>
public interface IGenericConvertor<in From, out To> : IConvertor
{
    To? Convert(From? value, Type toType);
}

/// <summary>The base of convertors. A value of a wrong type is replaced by the default of the right one.</summary>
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

/// <summary>Gives the object that holds a component.</summary>
public sealed class ComponentToObjectConvertor : BaseConvertor<Component, SceneObject>
{
    public override SceneObject Convert(Component? value, Type toType) => RequireAlive(value).SceneObject;
}

/// <summary>Finds a component of an object.</summary>
public sealed class ObjectToComponentConvertor : BaseConvertor<SceneObject, Component>
{
    public override Component? Convert(SceneObject? value, Type toType) => RequireAlive(value).GetComponent(toType);
}

/// <summary>Cuts off the fraction. A number out of range becomes the nearest int, and NaN becomes 0.</summary>
public sealed class FloatToIntConvertor : BaseConvertor<float, int>
{
    public override int Convert(float value, Type toType) => (int)value;
}

/// <summary>Returns the nearest float.</summary>
public sealed class IntToFloatConvertor : BaseConvertor<int, float>
{
    public override float Convert(int value, Type toType) => value;
}
