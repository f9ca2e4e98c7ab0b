using System.Reflection;
using System.Runtime.CompilerServices;

namespace Rollendra.Game.Core;

/// <summary>Invokes and describes reflected methods.</summary>
public static class MethodInfoExtensions
{
    /// <summary>Invokes a method without arguments. Doesn't wrap its exceptions in a TargetInvocationException.</summary>
    public static object? Invoke(this MethodInfo method, object? target) =>
        method.Invoke(target, BindingFlags.DoNotWrapExceptions, binder: null, parameters: null, culture: null);

    public static bool IsDeclaredIn(this MethodInfo method, Type type) => method.DeclaringType == type;

    public static bool IsExtensionMethod(this MethodInfo method) =>
        method.DeclaringType is { IsSealed: true, IsGenericType: false, IsNested: false }
        && method.IsDefined(typeof(ExtensionAttribute), inherit: false);

    /// <summary>Returns the parameters, without the `this` parameter of an extension method.</summary>
    public static ParameterInfo[] GetActualParams(this MethodInfo method)
    {
        var parameters = method.GetParameters();
        return method.IsExtensionMethod() ? parameters[1..] : parameters;
    }

    public static string GetParamsNames(this MethodInfo method) =>
        method.GetActualParams().JoinString(", ", parameter => $"{parameter.ParameterType.GetNiceName()} {parameter.Name}");

    public static string GetFullName(this MethodInfo method, string extensionMethodPrefix = "[ext] ") =>
        $"{(method.IsExtensionMethod() ? extensionMethodPrefix : "")}{method.Name}({method.GetParamsNames()})";

    /// <summary>Whether both are the same method, even if they were reflected on different derived types.</summary>
    public static bool AreMethodsEqualForDeclaringType(this MethodInfo first, MethodInfo second) =>
        first.DeclaringType == second.DeclaringType && first.MethodHandle == second.MethodHandle;
}
