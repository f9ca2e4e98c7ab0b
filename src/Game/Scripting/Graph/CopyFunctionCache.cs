using System.Linq.Expressions;
using static System.Linq.Expressions.Expression;

namespace Rollendra.Game.Scripting;

/// <summary>Compiles functions that copy a value from one socket to another. Unlike reflection, they don't box numbers.</summary>
internal static class CopyFunctionCache
{
    private static readonly Dictionary<(NodeField From, NodeField To, Type? Convertor), Action<INode, INode>> compiled = [];

    public static Action<INode, INode> GetCopyFunction(PropertyConnection link)
    {
        var key = (link.FromField, link.ToField, link.Convertor?.GetType());
        if (!compiled.TryGetValue(key, out var copyValue))
        {
            copyValue = Compile(link.FromField, link.ToField, link.Convertor);
            compiled[key] = copyValue;
        }

        return copyValue;
    }

    /// <summary>Compiles the assignment <c>toNode.input = fromNode.output</c>, with a conversion if necessary.</summary>
    private static Action<INode, INode> Compile(NodeField from, NodeField to, IConvertor? convertor)
    {
        var fromNode = Parameter(typeof(INode));
        var toNode = Parameter(typeof(INode));
        var value = SocketOf(fromNode, from);
        if (convertor is not null) value = CallConvertor(value, convertor, to.Type);

        // Cast to object first, so that a value of the wrong type throws an exception instead of being converted implicitly.
        if (value.Type != to.Type) value = Convert(Convert(value, typeof(object)), to.Type);
        var assignment = Assign(SocketOf(toNode, to), value);
        return Lambda<Action<INode, INode>>(assignment, fromNode, toNode).Compile();
    }

    private static Expression SocketOf(Expression node, NodeField socket) =>
        Field(Convert(node, socket.Member.DeclaringType!), socket.Member);

    private static MethodCallExpression CallConvertor(Expression value, IConvertor convertor, Type toType)
    {
        // Prefer the typed overload of Convert() to the one that takes any object.
        var parameterType = convertor.FromType.IsAssignableFrom(value.Type) ? convertor.FromType : typeof(object);
        var method = convertor.GetType().GetMethod(nameof(IConvertor.Convert), [parameterType, typeof(Type)])!;
        return Call(Constant(convertor), method, Convert(value, parameterType), Constant(toType, typeof(Type)));
    }
}
