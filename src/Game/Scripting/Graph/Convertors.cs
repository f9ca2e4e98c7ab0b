namespace Rollendra.Game.Scripting;

/// <summary>Changes a value on its way along a data link whose ends have different types. It keeps no state.</summary>
public interface IConvertor
{
    Type FromType { get; }
    Type ToType { get; }

    /// <param name="toType">The type of the input that gets the value.</param>
    object? Convert(object? value, Type toType);
}

/// <summary>A convertor for those who know its types.</summary>
public interface IGenericConvertor<in From, out To> : IConvertor
{
    To? Convert(From? value, Type toType);
}

/// <summary>The base of convertors; a value of another type counts as none.</summary>
public abstract class BaseConvertor<From, To> : IGenericConvertor<From, To>
{
    public Type FromType => typeof(From);
    public Type ToType => typeof(To);

    public object? Convert(object? value, Type toType) => Convert(value is From typed ? typed : default, toType);

    public abstract To? Convert(From? value, Type toType);

    private protected static T Present<T>(T? value) where T : EngineObject =>
        value is { IsAlive: true } ? value : throw new InvalidOperationException("A link that has to convert an object carries none.");
}

/// <summary>Finds another component on the same object.</summary>
public sealed class ComponentToComponentConvertor : BaseConvertor<Component, Component>
{
    public override Component? Convert(Component? value, Type toType) => Present(value).SceneObject.GetComponent(toType);
}

/// <summary>Gives the object that holds a component.</summary>
public sealed class ComponentToObjectConvertor : BaseConvertor<Component, SceneObject>
{
    public override SceneObject Convert(Component? value, Type toType) => Present(value).SceneObject;
}

/// <summary>Finds a component of an object.</summary>
public sealed class ObjectToComponentConvertor : BaseConvertor<SceneObject, Component>
{
    public override Component? Convert(SceneObject? value, Type toType) => Present(value).GetComponent(toType);
}

/// <summary>Cuts off the fraction. What is too large becomes the largest whole number, what is no number 0.</summary>
public sealed class FloatToIntConvertor : BaseConvertor<float, int>
{
    public override int Convert(float value, Type toType) => (int)value;
}

/// <summary>Gives the nearest number with a fraction.</summary>
public sealed class IntToFloatConvertor : BaseConvertor<int, float>
{
    public override float Convert(int value, Type toType) => value;
}
