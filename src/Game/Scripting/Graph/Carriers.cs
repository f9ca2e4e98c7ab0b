using System.Linq.Expressions;
using static System.Linq.Expressions.Expression;

namespace Rollendra.Game.Scripting;

/// <summary>Compiles a copying function for each pair of linked sockets, because reflection would box every number.</summary>
internal static class Carriers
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

    /// <summary>Compiles an assignment from the output of one node to the input of another.</summary>
    private static Action<INode, INode> Compile(NodeField from, NodeField to, IConvertor? convertor)
    {
        var fromNode = Parameter(typeof(INode));
        var toNode = Parameter(typeof(INode));
        var value = SocketOf(fromNode, from);
        if (convertor is not null) value = CallConvertor(value, convertor, to.Type);

        // Cast to object first, so that a value of the wrong type throws when it's copied, instead of being converted silently.
        if (value.Type != to.Type) value = Convert(Convert(value, typeof(object)), to.Type);
        var assignment = Assign(SocketOf(toNode, to), value);
        return Lambda<Action<INode, INode>>(assignment, fromNode, toNode).Compile();
    }

    private static Expression SocketOf(Expression node, NodeField socket) =>
        Field(Convert(node, socket.Member.DeclaringType!), socket.Member);

    private static MethodCallExpression CallConvertor(Expression value, IConvertor convertor, Type toType)
    {
        // Convertors have a typed Convert method, and one that takes any object.
        var parameterType = convertor.FromType.IsAssignableFrom(value.Type) ? convertor.FromType : typeof(object);
        var method = convertor.GetType().GetMethod(nameof(IConvertor.Convert), [parameterType, typeof(Type)])!;
        return Call(Constant(convertor), method, Convert(value, parameterType), Constant(toType, typeof(Type)));
    }
}
